// Made by scripts/build-table-styles.mjs.

/**
 * The styles that every workbook offers for tables and pivot tables: the names of those that share a design, each with the
 * theme colour that "accent" is in it, and the design, element by element.
 */
export const presetTableStyles: readonly (readonly [names: string, design: string])[] = [
  [
    'TableStyleMedium23 4, TableStyleMedium24 5, TableStyleMedium25 6, TableStyleMedium26 7, TableStyleMedium27 8, TableStyleMedium28 9',
    'wholeTable: color 1, fill accent+80, left thin accent+40, right thin accent+40, top thin accent+40, bottom thin accent+40, vertical thin accent+40, horizontal thin accent+40; headerRow: bold, color 1; totalRow: bold, color 1, top medium accent; firstColumn: bold, color 1; lastColumn: bold, color 1; firstRowStripe: fill accent+60; firstColumnStripe: fill accent+60',
  ],
  [
    'TableStyleMedium22',
    'wholeTable: color 1, fill 0-15, left thin 1, right thin 1, top thin 1, bottom thin 1, vertical thin 1, horizontal thin 1; headerRow: bold, color 1; totalRow: bold, color 1, top medium 1; firstColumn: bold, color 1; lastColumn: bold, color 1; firstRowStripe: fill 0-35; firstColumnStripe: fill 0-35',
  ],
  [
    'TableStyleMedium16 4, TableStyleMedium17 5, TableStyleMedium18 6, TableStyleMedium19 7, TableStyleMedium20 8, TableStyleMedium21 9',
    'wholeTable: color 1, top medium 1, bottom medium 1; headerRow: bold, color 0, fill accent, bottom medium 1; totalRow: top double 1; firstColumn: bold, color 0, fill accent; lastColumn: bold, color 0, fill accent; firstRowStripe: fill 0-15; firstColumnStripe: fill 0-15',
  ],
  [
    'TableStyleMedium15',
    'wholeTable: color 1, left thin 1, right thin 1, top medium 1, bottom medium 1, vertical thin 1, horizontal thin 1; headerRow: bold, color 0, fill 1, bottom medium 1; totalRow: top double 1; firstColumn: bold, color 0, fill 1; lastColumn: bold, color 0, fill 1; firstRowStripe: fill 0-15; firstColumnStripe: fill 0-15',
  ],
  [
    'TableStyleMedium10 5, TableStyleMedium11 6, TableStyleMedium12 7, TableStyleMedium13 8, TableStyleMedium14 9, TableStyleMedium9 4',
    'wholeTable: color 1, fill accent+80, vertical thin 0, horizontal thin 0; headerRow: bold, color 0, fill accent, bottom thick 0; totalRow: bold, color 0, fill accent, top thick 0; firstColumn: bold, color 0, fill accent; lastColumn: bold, color 0, fill accent; firstRowStripe: fill accent+60; firstColumnStripe: fill accent+60',
  ],
  [
    'TableStyleMedium8',
    'wholeTable: color 1, fill 0-15, vertical thin 0, horizontal thin 0; headerRow: bold, color 0, fill 1, bottom thick 0; totalRow: bold, color 0, fill 1, top thick 0; firstColumn: bold, color 0, fill 1; lastColumn: bold, color 0, fill 1; firstRowStripe: fill 0-35; firstColumnStripe: fill 0-35',
  ],
  [
    'TableStyleMedium2 4, TableStyleMedium3 5, TableStyleMedium4 6, TableStyleMedium5 7, TableStyleMedium6 8, TableStyleMedium7 9',
    'wholeTable: color 1, left thin accent+40, right thin accent+40, top thin accent+40, bottom thin accent+40, horizontal thin accent+40; headerRow: bold, color 0, fill accent; totalRow: bold, color 1, top double accent; firstColumn: bold, color 1; lastColumn: bold, color 1; firstRowStripe: fill accent+80; firstColumnStripe: fill accent+80',
  ],
  [
    'TableStyleMedium1',
    'wholeTable: color 1, left thin 1, right thin 1, top thin 1, bottom thin 1, horizontal thin 1; headerRow: bold, color 0, fill 1; totalRow: bold, color 1, top double 1; firstColumn: bold, color 1; lastColumn: bold, color 1; firstRowStripe: fill 0-15; firstColumnStripe: fill 0-15',
  ],
  [
    'TableStyleLight16 4, TableStyleLight17 5, TableStyleLight18 6, TableStyleLight19 7, TableStyleLight20 8, TableStyleLight21 9',
    'wholeTable: color 1, left thin accent, right thin accent, top thin accent, bottom thin accent, vertical thin accent, horizontal thin accent; headerRow: bold, color 1, bottom medium accent; totalRow: bold, color 1, top double accent; firstColumn: bold, color 1; lastColumn: bold, color 1; firstRowStripe: fill accent+80; firstColumnStripe: fill accent+80',
  ],
  [
    'TableStyleLight15',
    'wholeTable: color 1, left thin 1, right thin 1, top thin 1, bottom thin 1, vertical thin 1, horizontal thin 1; headerRow: bold, color 1, bottom medium 1; totalRow: bold, color 1, top double 1; firstColumn: bold, color 1; lastColumn: bold, color 1; firstRowStripe: fill 0-15; firstColumnStripe: fill 0-15',
  ],
  [
    'TableStyleLight10 5, TableStyleLight11 6, TableStyleLight12 7, TableStyleLight13 8, TableStyleLight14 9, TableStyleLight9 4',
    'wholeTable: color 1, left thin accent, right thin accent, top thin accent, bottom thin accent; headerRow: bold, color 0, fill accent; totalRow: bold, color 1, top double accent; firstColumn: bold, color 1; lastColumn: bold, color 1; firstRowStripe: top thin accent; secondRowStripe: top thin accent; firstColumnStripe: left thin accent; secondColumnStripe: left thin accent',
  ],
  [
    'TableStyleLight8',
    'wholeTable: color 1, left thin 1, right thin 1, top thin 1, bottom thin 1; headerRow: bold, color 0, fill 1; totalRow: bold, color 1, top double 1; firstColumn: bold, color 1; lastColumn: bold, color 1; firstRowStripe: top thin 1; secondRowStripe: top thin 1; firstColumnStripe: left thin 1; secondColumnStripe: left thin 1',
  ],
  [
    'TableStyleLight2 4, TableStyleLight3 5, TableStyleLight4 6, TableStyleLight5 7, TableStyleLight6 8, TableStyleLight7 9',
    'wholeTable: color accent-25, top thin accent, bottom thin accent; headerRow: bold, color accent-25, bottom thin accent; totalRow: bold, color accent-25, top thin accent; firstColumn: bold, color accent-25; lastColumn: bold, color accent-25; firstRowStripe: fill accent+80; firstColumnStripe: fill accent+80',
  ],
  [
    'TableStyleLight1',
    'wholeTable: color 1, top thin 1, bottom thin 1; headerRow: bold, color 1, bottom thin 1; totalRow: bold, color 1, top thin 1; firstColumn: bold, color 1; lastColumn: bold, color 1; firstRowStripe: fill 0-15; firstColumnStripe: fill 0-15',
  ],
  [
    'TableStyleDark11',
    'wholeTable: fill 8+80; headerRow: color 0, fill 9; totalRow: bold, color 1, top double 1; firstColumn: bold, color 1; lastColumn: bold, color 1; firstRowStripe: fill 8+60; firstColumnStripe: fill 8+60',
  ],
  [
    'TableStyleDark10',
    'wholeTable: fill 6+80; headerRow: color 0, fill 7; totalRow: bold, color 1, top double 1; firstColumn: bold, color 1; lastColumn: bold, color 1; firstRowStripe: fill 6+60; firstColumnStripe: fill 6+60',
  ],
  [
    'TableStyleDark9',
    'wholeTable: fill 4+80; headerRow: color 0, fill 5; totalRow: bold, color 1, top double 1; firstColumn: bold, color 1; lastColumn: bold, color 1; firstRowStripe: fill 4+60; firstColumnStripe: fill 4+60',
  ],
  [
    'TableStyleDark8',
    'wholeTable: fill 0-15; headerRow: color 0, fill 1; totalRow: bold, color 1, top double 1; firstColumn: bold, color 1; lastColumn: bold, color 1; firstRowStripe: fill 0-35; firstColumnStripe: fill 0-35',
  ],
  [
    'TableStyleDark2 4, TableStyleDark3 5, TableStyleDark4 6, TableStyleDark5 7, TableStyleDark6 8, TableStyleDark7 9',
    'wholeTable: color 0, fill accent; headerRow: bold, color 0, fill 1, bottom medium 0; totalRow: bold, color 0, fill accent-50, top medium 0; firstColumn: bold, color 0, fill accent-25, right medium 0; lastColumn: bold, color 0, fill accent-25, left medium 0; firstRowStripe: fill accent-25; firstColumnStripe: fill accent-25',
  ],
  [
    'TableStyleDark1',
    'wholeTable: color 0, fill 1+45; headerRow: bold, color 0, fill 1, bottom medium 0; totalRow: bold, color 0, fill 1+15, top medium 0; firstColumn: bold, color 0, fill 1+25, right medium 0; lastColumn: bold, color 0, fill 1+25, left medium 0; firstRowStripe: fill 1+25; firstColumnStripe: fill 1+25',
  ],
  [
    'PivotStyleMedium23 4, PivotStyleMedium24 5, PivotStyleMedium25 6, PivotStyleMedium26 7, PivotStyleMedium27 8, PivotStyleMedium28 9',
    'wholeTable: bold, color accent-25, bottom thin 0; headerRow: bold, color accent-25; totalRow: bold, color accent-25, fill accent+60; firstColumn: fill accent+60; secondRowStripe: fill accent+60; secondColumnStripe: bold, color 1; firstSubtotalRow: bold, color 1; secondSubtotalRow: bold, color 1; firstRowSubheading: bold, color accent-25, fill accent+60; pageFieldLabels: undefined',
  ],
  [
    'PivotStyleMedium22',
    'wholeTable: bold, color 1+50, bottom thin 0; headerRow: bold, color 1+50; totalRow: bold, color 1+50, fill 0-25; firstColumn: fill 0-25; secondRowStripe: fill 0-25; secondColumnStripe: bold, color 1; firstSubtotalRow: bold, color 1; secondSubtotalRow: bold, color 1; firstRowSubheading: bold, color 1+50, fill 0-25; pageFieldLabels: undefined',
  ],
  [
    'PivotStyleMedium16 4, PivotStyleMedium17 5, PivotStyleMedium18 6, PivotStyleMedium19 7, PivotStyleMedium20 8, PivotStyleMedium21 9',
    'wholeTable: color 0, fill 1; headerRow: color 0, fill 1; totalRow: fill accent+80, top thin accent+60, bottom thin accent+60; firstRowStripe: fill accent+80, left thin accent+60, right thin accent+60; firstColumnStripe: color 1, fill accent+60, left thin accent+40, right thin accent+40, top thin accent+40; firstSubtotalColumn: bold, color 1, bottom thin accent+60; firstSubtotalRow: bold, color 1+50; secondSubtotalRow: bold, color 1; firstRowSubheading: bold, color 1+50; secondRowSubheading: bold, color 1; thirdRowSubheading: top thin 1, bottom thin 1; pageFieldLabels: top thin 1, bottom thin 1; pageFieldValues: undefined',
  ],
  [
    'PivotStyleMedium15',
    'wholeTable: color 0, fill 1; headerRow: color 0, fill 1; totalRow: fill 0-15, top thin 0-25, bottom thin 0-25; firstRowStripe: fill 0-15, left thin 0-25, right thin 0-25; firstColumnStripe: color 1, fill 0-25, left thin 0-35, right thin 0-35, top thin 0-35; firstSubtotalColumn: bold, color 1, bottom thin 0-25; firstSubtotalRow: bold, color 1+50; secondSubtotalRow: bold, color 1; firstRowSubheading: bold, color 1+50; secondRowSubheading: bold, color 1; thirdRowSubheading: top thin 1, bottom thin 1; pageFieldLabels: top thin 1, bottom thin 1; pageFieldValues: undefined',
  ],
  [
    'PivotStyleMedium10 5, PivotStyleMedium11 6, PivotStyleMedium12 7, PivotStyleMedium13 8, PivotStyleMedium14 9, PivotStyleMedium9 4',
    'wholeTable: bold, color 0, fill accent, top medium accent-25; headerRow: bold, color 1, top thin accent-25, bottom medium accent-25; totalRow: top thin accent+40, bottom thin accent+40, horizontal thin accent+40; firstRowStripe: left thin accent+40, right thin accent+40; firstColumnStripe: bold, color 1, left medium accent+60, right medium accent+60, top medium accent+60, bottom medium accent+60; firstSubtotalColumn: bold, color 1, fill accent+60; firstSubtotalRow: bold, color 1; secondSubtotalRow: bold, color 1, fill accent+80; firstRowSubheading: bold, color 1; secondRowSubheading: fill accent+80; pageFieldLabels: fill accent+80; pageFieldValues: undefined',
  ],
  [
    'PivotStyleMedium8',
    'wholeTable: bold, color 0, fill 1+50, top medium 1+50; headerRow: bold, color 1, top thin 1, bottom medium 1+50; totalRow: top thin 0-25, bottom thin 0-25, horizontal thin 0-25; firstRowStripe: left medium 0-15, right medium 0-15; firstColumnStripe: bold, color 1, left medium 0-25, right medium 0-25, top medium 0-25, bottom medium 0-25; firstSubtotalColumn: bold, color 1, fill 0-25; firstSubtotalRow: bold, color 1; secondSubtotalRow: bold, color 1, fill 0-15; firstRowSubheading: bold, color 1; secondRowSubheading: fill 0-15; pageFieldLabels: fill 0-15; pageFieldValues: undefined',
  ],
  [
    'PivotStyleMedium2 4, PivotStyleMedium3 5, PivotStyleMedium4 6, PivotStyleMedium5 7, PivotStyleMedium6 8, PivotStyleMedium7 9',
    'wholeTable: color 0, fill accent-25, horizontal thin accent-25; headerRow: bold, color 1, top double accent-25; totalRow: top thin accent-25, bottom thin accent-25, horizontal thin accent-25; firstRowStripe: left thin accent-25, right thin accent-25; firstColumnStripe: bold, color 0; firstHeaderCell: bold, color 0, fill accent+40; firstSubtotalRow: bold, color 1, fill 0-15; secondSubtotalRow: bottom thin accent+60; firstColumnSubheading: color 0, fill accent+40, bottom thin accent+80, horizontal thin accent+40; firstRowSubheading: fill accent+80, bottom thin accent; secondRowSubheading: top thin accent+80, bottom thin accent+80; pageFieldLabels: top thin accent+80, bottom thin accent+80; pageFieldValues: undefined',
  ],
  [
    'PivotStyleMedium1',
    'wholeTable: color 0, fill 1+50, horizontal thin 1+50; headerRow: bold, color 1, top double 1+50; totalRow: top thin 1+50, bottom thin 1+50, horizontal thin 1+50; firstRowStripe: left thin 1+50, right thin 1+50; firstColumnStripe: bold, color 0; firstHeaderCell: bold, color 0, fill 0-35; firstSubtotalRow: bold, color 1, fill 0-15; secondSubtotalRow: bottom thin 0-15; firstColumnSubheading: color 0, fill 0-35, bottom thin 0-15, horizontal thin 0-15; firstRowSubheading: fill 0-15, bottom thin 0-15; secondRowSubheading: top thin 0-15, bottom thin 0-15; pageFieldLabels: top thin 0-15, bottom thin 0-15; pageFieldValues: undefined',
  ],
  [
    'PivotStyleLight23 4, PivotStyleLight24 5, PivotStyleLight25 6, PivotStyleLight26 7, PivotStyleLight27 8, PivotStyleLight28 9',
    'wholeTable: color accent-25, bottom thin accent; headerRow: color accent-25, top thin accent; totalRow: color accent-25; firstColumn: fill accent+80, top thin 1+50, bottom thin 1+50; firstRowStripe: fill accent+80; firstColumnStripe: color accent-25; firstSubtotalColumn: color accent-25; firstSubtotalRow: color accent-25; secondSubtotalRow: color accent-25; pageFieldLabels: undefined',
  ],
  [
    'PivotStyleLight22',
    'wholeTable: bold, color 1, bottom thin 1+50; headerRow: bold, color 1, top thin 1+50; totalRow: bold, color 1; firstColumn: fill 0-15, top thin 1+50, bottom thin 1+50; firstRowStripe: fill 0-15; firstColumnStripe: bold, color 1, left thin 0-35, right thin 0-35; firstSubtotalColumn: bold, color 1; firstSubtotalRow: bold, color 1; secondSubtotalRow: bold, color 1; pageFieldLabels: undefined',
  ],
  [
    'PivotStyleLight16 4, PivotStyleLight17 5, PivotStyleLight18 6, PivotStyleLight19 7, PivotStyleLight20 8, PivotStyleLight21 9',
    'headerRow: bold, color 1, fill accent+80, top thin accent+40; totalRow: fill 0-15; firstRowStripe: fill 0-15, left thin 0-25, right thin 0-25; firstColumnStripe: fill 0-15; firstSubtotalColumn: bold, color 1, top thin accent, bottom thin accent; firstSubtotalRow: bold, color 1; secondSubtotalRow: bold, color 1, bottom thin accent+40; firstRowSubheading: bold, color 1; secondRowSubheading: fill accent+80, bottom thin accent+40; pageFieldLabels: fill accent+80, bottom thin accent+40; pageFieldValues: undefined',
  ],
  [
    'PivotStyleLight15',
    'headerRow: bold, color 1, fill 0-15, top thin 0-35; totalRow: fill 0-15; firstRowStripe: fill 0-15, left thin 0-25, right thin 0-25; firstColumnStripe: fill 0-15; firstSubtotalColumn: bold, color 1, top thin 1+50, bottom thin 1+50; firstSubtotalRow: bold, color 1; secondSubtotalRow: bold, color 1, bottom thin 0-35; firstRowSubheading: bold, color 1; secondRowSubheading: fill 0-15, bottom thin 0-35; pageFieldLabels: fill 0-15, bottom thin 0-35; pageFieldValues: undefined',
  ],
  [
    'PivotStyleLight10 5, PivotStyleLight11 6, PivotStyleLight12 7, PivotStyleLight13 8, PivotStyleLight14 9, PivotStyleLight9 4',
    'wholeTable: bold, color 1, left medium accent, right medium accent, top medium accent, bottom medium accent, horizontal thin 0; headerRow: bold, color 1, left medium accent, right medium accent, top medium accent, bottom medium accent; totalRow: right thin accent; firstColumn: left thin accent+60, right thin accent+60, top thin accent+60, bottom thin accent+60; firstRowStripe: left thin accent, right thin accent, top thin accent, bottom thin accent; firstColumnStripe: bold, color 1, fill accent+80, top thin accent+60, bottom thin accent+60; firstSubtotalRow: bold, color 1; secondSubtotalRow: top thin accent+80; secondColumnSubheading: top thin accent+80; thirdColumnSubheading: bold, color 1, fill accent+80, bottom thin 0; firstRowSubheading: bold, color 1; secondRowSubheading: undefined',
  ],
  [
    'PivotStyleLight8',
    'wholeTable: bold, color 1, left medium 1+50, right medium 1+50, top medium 1+50, bottom medium 1+50, horizontal thin 0; headerRow: bold, color 1, left medium 1+50, right medium 1+50, top medium 1+50, bottom medium 1+50; totalRow: right thin 1+50; firstColumn: left thin 0-35, right thin 0-35, top thin 0-35, bottom thin 0-35; firstRowStripe: left thin 0-45, right thin 0-45, top thin 0-45, bottom thin 0-45; firstColumnStripe: bold, color 1, fill 0-15, top thin 0-35, bottom thin 0-35; firstSubtotalRow: bold, color 1; secondSubtotalRow: top thin 0-35; secondColumnSubheading: bold, color 1, fill 0-15, bottom thin 0; firstRowSubheading: bold, color 1; secondRowSubheading: undefined',
  ],
  [
    'PivotStyleLight3 5, PivotStyleLight4 6, PivotStyleLight5 7, PivotStyleLight6 8, PivotStyleLight7 9',
    'wholeTable: bold, color 1, top thin accent, bottom thin accent; headerRow: bold, color 1, fill 0, top thin accent, bottom thin accent; totalRow: fill accent+80, top thin accent+60, bottom thin accent+60; firstRowStripe: fill accent+80, left thin accent+60, right thin accent+60, top thin accent+60, bottom thin accent+60, vertical thin accent+60, horizontal thin accent+60; firstColumnStripe: bold, color 1; firstSubtotalRow: bold, color accent; secondSubtotalRow: bold, color 1; firstRowSubheading: bold, color accent; secondRowSubheading: top thin accent, bottom thin accent; pageFieldLabels: top thin accent, bottom thin accent; pageFieldValues: undefined',
  ],
  [
    'PivotStyleLight2 4',
    'wholeTable: bold, color 1, top thin accent, bottom thin accent; headerRow: bold, color 1, fill 0, top thin accent, bottom thin accent; totalRow: fill accent+80, top thin accent+60, bottom thin accent+60; firstRowStripe: fill accent+80, left thin accent+60, right thin accent+60, top thin accent+60, bottom thin accent+60, vertical thin accent+60, horizontal thin accent+60; firstColumnStripe: bold, color 1; firstSubtotalRow: color accent; secondSubtotalRow: bold, color 1; firstRowSubheading: color accent; secondRowSubheading: top thin accent, bottom thin accent; pageFieldLabels: top thin accent, bottom thin accent; pageFieldValues: undefined',
  ],
  [
    'PivotStyleLight1',
    'wholeTable: bold, color 1, top thin 1+50, bottom thin 1+50; headerRow: bold, color 1, fill 0, top thin 1+50, bottom thin 1+50; totalRow: fill 0-15, top thin 0-35, bottom thin 0-35; firstRowStripe: fill 0-15, left thin 0-35, right thin 0-35, top thin 0-35, bottom thin 0-35, vertical thin 0-35, horizontal thin 0-35; firstColumnStripe: bold, color 1; firstSubtotalRow: bold, color 1+50; secondSubtotalRow: bold, color 1; firstRowSubheading: bold, color 1+50; secondRowSubheading: top thin 1+50, bottom thin 1+50; pageFieldLabels: top thin 1+50, bottom thin 1+50; pageFieldValues: undefined',
  ],
  [
    'PivotStyleDark23 4, PivotStyleDark24 5, PivotStyleDark25 6, PivotStyleDark26 7, PivotStyleDark27 8, PivotStyleDark28 9',
    'wholeTable: fill accent-25, bottom medium 0; headerRow: bold, color 0, top medium 0; totalRow: fill accent-25; firstColumn: fill accent+40; secondRowStripe: fill accent+40; secondColumnStripe: bold, color 0; firstHeaderCell: color accent+80; firstSubtotalRow: bold, color 0; secondSubtotalRow: bold, color 0; firstRowSubheading: bold, color 0; secondRowSubheading: fill accent-25; pageFieldLabels: undefined',
  ],
  [
    'PivotStyleDark22',
    'wholeTable: fill 1+50, bottom medium 0; headerRow: bold, color 0, top medium 0; totalRow: fill 1+50; firstColumn: fill 0-45; secondRowStripe: fill 0-45; secondColumnStripe: bold, color 0; firstHeaderCell: bold, color 0-15; firstSubtotalRow: bold, color 1; secondSubtotalRow: bold, color 0; firstRowSubheading: bold, color 0; secondRowSubheading: fill 1+50; pageFieldLabels: undefined',
  ],
  [
    'PivotStyleDark16 4, PivotStyleDark17 5, PivotStyleDark18 6, PivotStyleDark19 7, PivotStyleDark20 8, PivotStyleDark21 9',
    'wholeTable: bold, color 0, fill 1; headerRow: bold, color 0, fill 1; totalRow: top thin accent+40, bottom thin accent+40; firstRowStripe: left thin accent+40, right thin accent+40; firstColumnStripe: fill accent-25, left thin accent+40, right thin accent+40, top thin accent+40, bottom thin accent+40; firstSubtotalColumn: bold, color 0; firstSubtotalRow: bottom thin accent+40; firstColumnSubheading: bold, color 0, fill accent-25; firstRowSubheading: bold, color 0; secondRowSubheading: bold, color 0; pageFieldLabels: undefined',
  ],
  [
    'PivotStyleDark15 4',
    'wholeTable: bold, color 0, fill 1; headerRow: bold, color 0, fill 1; totalRow: top thin 0-35, bottom thin 0-35; firstRowStripe: left thin 0-25, right thin 0-25; firstColumnStripe: fill 1+50, left thin 0-35, right thin 0-35, top thin 0-35, bottom thin 0-35; firstSubtotalColumn: bold, color 0; firstSubtotalRow: bottom thin 0-35; firstColumnSubheading: bold, color 0, fill 1+50, bottom thin accent+80; firstRowSubheading: bold, color 0; secondRowSubheading: bold, color 0; pageFieldLabels: undefined',
  ],
  [
    'PivotStyleDark10 5, PivotStyleDark11 6, PivotStyleDark12 7, PivotStyleDark13 8, PivotStyleDark14 9, PivotStyleDark9 4',
    'wholeTable: bold, color 0, fill 1+25; headerRow: bold, color 0, fill 1+25; totalRow: top thin accent+60, bottom thin accent+60; secondRowStripe: left thin accent+40, right thin accent+40; firstColumnStripe: left thin accent+40, right thin accent+40; secondColumnStripe: bold, color 1, fill accent+60; firstSubtotalRow: top medium accent+80; secondColumnSubheading: top medium accent+80; thirdColumnSubheading: bold, color 1, fill accent+60, bottom medium accent+80; firstRowSubheading: bold, color 1; secondRowSubheading: left medium 1+50, top medium 1+50, bottom medium 1+50; pageFieldLabels: right medium 1+50, top medium 1+50, bottom medium 1+50; pageFieldValues: undefined',
  ],
  [
    'PivotStyleDark8',
    'wholeTable: bold, color 0, fill 1+25; headerRow: bold, color 0, fill 1+25; totalRow: top thin 0-25, bottom thin 0-25; secondRowStripe: left thin 0-45, right thin 0-45; firstColumnStripe: left thin 0-45, right thin 0-45; secondColumnStripe: bold, color 1, fill 0-25; firstSubtotalRow: top medium 0-25; secondColumnSubheading: top medium 0-25; thirdColumnSubheading: bold, color 1, fill 0-25, bottom medium 0-15; firstRowSubheading: bold, color 1; secondRowSubheading: left medium 1+50, top medium 1+50, bottom medium 1+50; pageFieldLabels: right medium 1+50, top medium 1+50, bottom medium 1+50; pageFieldValues: undefined',
  ],
  [
    'PivotStyleDark2 4, PivotStyleDark3 5, PivotStyleDark4 6, PivotStyleDark5 7, PivotStyleDark6 8, PivotStyleDark7 9',
    'wholeTable: bold, color 0, fill accent-50, bottom thin accent, horizontal thin accent-50; headerRow: bold, color 0, fill accent-50; totalRow: fill accent+40; secondRowStripe: left thin accent+80, right thin accent+80; secondColumnStripe: bold, color 1, bottom thin accent+80; firstSubtotalRow: bold, color 1, fill accent+80, top thin accent+40, bottom thin accent+40; firstRowSubheading: bold, color 1; secondRowSubheading: bold, color 0, fill accent-50, horizontal thin accent-50; pageFieldLabels: color 0, fill accent-50, horizontal thin accent-50; pageFieldValues: undefined',
  ],
  [
    'PivotStyleDark1',
    'wholeTable: bold, color 0, fill 1+50, bottom thin 0, horizontal thin 1+50; headerRow: bold, color 0, fill 1+50; totalRow: fill 0-35; secondRowStripe: left thin 0-15, right thin 0-15; secondColumnStripe: bold, color 1, bottom thin 0-35; firstSubtotalRow: bold, color 1, fill 0-15, top thin 0-35, bottom thin 0-35; firstRowSubheading: bold, color 1; secondRowSubheading: bold, color 0, fill 1+50, horizontal thin 1+50; pageFieldLabels: color 0, fill 1+50, horizontal thin 1+50; pageFieldValues: undefined',
  ],
];
