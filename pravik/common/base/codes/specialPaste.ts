/** The ways to paste. */
export const c_oSpecialPasteProps = {
  sourceformatting: 0,
  destinationFormatting: 1,
  keepTextOnly: 2,
  sourceFormattingEmbedding: 3,
  destinationFormattingEmbedding: 4,
  sourceFormattingLink: 5,
  destinationFormattingLink: 6,
  /** A table goes over the cells from the cursor on, or into the one with the cursor. */
  overwriteCells: 7,
  // Copied cells: parts of them, or all with rows for columns.
  cellValues: 8,
  cellFormulas: 9,
  cellFormats: 10,
  columnWidths: 11,
  transposed: 12,
  nestTable: 13,
  /** Text whose columns somebody tells. */
  useTextImport: 14,
  picture: 15,
} as const;
export type SpecialPasteOption = (typeof c_oSpecialPasteProps)[keyof typeof c_oSpecialPasteProps];
