#include "classification/CBuchungsklassifizierung.h"

const ValueType CBuchungsklassifizierung::Type = DescribeValue<CBuchungsklassifizierung>("Buchungsklassifizierung")
                                                     .field("Klasse", &CBuchungsklassifizierung::Klasse)
                                                     .field("Wert", &CBuchungsklassifizierung::Wert)
                                                     .field("ID", &CBuchungsklassifizierung::ID)
                                                     .record(1, "Klasse, Wert, ID");
