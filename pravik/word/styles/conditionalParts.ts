/** The parts of a table that a style formats apart, in the order in which every operation visits them. */
export const conditionalParts = [
  'TableBand1Horz',
  'TableBand1Vert',
  'TableBand2Horz',
  'TableBand2Vert',
  'TableFirstCol',
  'TableFirstRow',
  'TableLastCol',
  'TableLastRow',
  'TableTLCell',
  'TableTRCell',
  'TableBLCell',
  'TableBRCell',
  'TableWholeTable',
] as const;

export type ConditionalPart = (typeof conditionalParts)[number];
