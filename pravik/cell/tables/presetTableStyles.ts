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
    'wholeTable: color accent-25, fill accent+80, vertical thin 0; headerRow: bold, color accent-25, bottom thin 0; totalRow: bold, color accent-25; firstColumn: bold, color accent-25, fill accent+60; secondRowStripe: fill accent+60; secondColumnStripe: fill accent+60; firstSubtotalRow: bold, color 1; secondSubtotalRow: bold, color 1; firstRowSubheading: bold, color 1; pageFieldLabels: bold, color accent-25, fill accent+60',
  ],
  [
    'PivotStyleMedium22',
    'wholeTable: color 1+50, fill 0-15, vertical thin 0; headerRow: bold, color 1+50, bottom thin 0; totalRow: bold, color 1+50; firstColumn: bold, color 1+50, fill 0-25; secondRowStripe: fill 0-25; secondColumnStripe: fill 0-25; firstSubtotalRow: bold, color 1; secondSubtotalRow: bold, color 1; firstRowSubheading: bold, color 1; pageFieldLabels: bold, color 1+50, fill 0-25',
  ],
  [
    'PivotStyleMedium16 4, PivotStyleMedium17 5, PivotStyleMedium18 6, PivotStyleMedium19 7, PivotStyleMedium20 8, PivotStyleMedium21 9',
    'wholeTable: color 1, fill accent+80, left thin accent+60, right thin accent+60, vertical thin accent+60; headerRow: color 0, fill 1; totalRow: color 0, fill 1; firstRowStripe: fill accent+80, top thin accent+60, bottom thin accent+60; firstColumnStripe: fill accent+80, left thin accent+60, right thin accent+60; firstSubtotalColumn: color 1, fill accent+60, left thin accent+40, right thin accent+40, top thin accent+40; firstSubtotalRow: bold, color 1, bottom thin accent+60; secondSubtotalRow: bold, color 1+50; firstRowSubheading: bold, color 1; secondRowSubheading: bold, color 1+50; thirdRowSubheading: bold, color 1; pageFieldLabels: top thin 1, bottom thin 1; pageFieldValues: top thin 1, bottom thin 1',
  ],
  [
    'PivotStyleMedium15',
    'wholeTable: color 1, fill 0-5, left thin 0-15, right thin 0-15, vertical thin 0-15; headerRow: color 0, fill 1; totalRow: color 0, fill 1; firstRowStripe: fill 0-15, top thin 0-25, bottom thin 0-25; firstColumnStripe: fill 0-15, left thin 0-25, right thin 0-25; firstSubtotalColumn: color 1, fill 0-25, left thin 0-35, right thin 0-35, top thin 0-35; firstSubtotalRow: bold, color 1, bottom thin 0-25; secondSubtotalRow: bold, color 1+50; firstRowSubheading: bold, color 1; secondRowSubheading: bold, color 1+50; thirdRowSubheading: bold, color 1; pageFieldLabels: top thin 1, bottom thin 1; pageFieldValues: top thin 1, bottom thin 1',
  ],
  [
    'PivotStyleMedium10 5, PivotStyleMedium11 6, PivotStyleMedium12 7, PivotStyleMedium13 8, PivotStyleMedium14 9, PivotStyleMedium9 4',
    'wholeTable: color 1; headerRow: bold, color 0, fill accent, top medium accent-25; totalRow: bold, color 1, top thin accent-25, bottom medium accent-25; firstRowStripe: top thin accent+40, bottom thin accent+40, horizontal thin accent+40; firstColumnStripe: left thin accent+40, right thin accent+40; firstSubtotalColumn: bold, color 1, left medium accent+60, right medium accent+60, top medium accent+60, bottom medium accent+60; firstSubtotalRow: bold, color 1, fill accent+60; secondSubtotalRow: bold, color 1; firstRowSubheading: bold, color 1, fill accent+80; secondRowSubheading: bold, color 1; pageFieldLabels: fill accent+80; pageFieldValues: fill accent+80',
  ],
  [
    'PivotStyleMedium8',
    'wholeTable: color 1; headerRow: bold, color 0, fill 1+50, top medium 1+50; totalRow: bold, color 1, top thin 1, bottom medium 1+50; firstRowStripe: top thin 0-25, bottom thin 0-25, horizontal thin 0-25; firstColumnStripe: left medium 0-15, right medium 0-15; firstSubtotalColumn: bold, color 1, left medium 0-25, right medium 0-25, top medium 0-25, bottom medium 0-25; firstSubtotalRow: bold, color 1, fill 0-25; secondSubtotalRow: bold, color 1; firstRowSubheading: bold, color 1, fill 0-15; secondRowSubheading: bold, color 1; pageFieldLabels: fill 0-15; pageFieldValues: fill 0-15',
  ],
  [
    'PivotStyleMedium2 4, PivotStyleMedium3 5, PivotStyleMedium4 6, PivotStyleMedium5 7, PivotStyleMedium6 8, PivotStyleMedium7 9',
    'wholeTable: color 1, horizontal thin accent+80; headerRow: color 0, fill accent-25, horizontal thin accent-25; totalRow: bold, color 1, top double accent-25; firstRowStripe: top thin accent-25, bottom thin accent-25, horizontal thin accent-25; firstColumnStripe: left thin accent-25, right thin accent-25; firstHeaderCell: bold, color 0; firstSubtotalRow: bold, color 0, fill accent+40; secondSubtotalRow: bold, color 1, fill 0-15; firstColumnSubheading: bottom thin accent+60; firstRowSubheading: color 0, fill accent+40, bottom thin accent+80, horizontal thin accent+40; secondRowSubheading: fill accent+80, bottom thin accent; pageFieldLabels: top thin accent+80, bottom thin accent+80; pageFieldValues: top thin accent+80, bottom thin accent+80',
  ],
  [
    'PivotStyleMedium1',
    'wholeTable: color 1, horizontal thin 0-15; headerRow: color 0, fill 1+50, horizontal thin 1+50; totalRow: bold, color 1, top double 1+50; firstRowStripe: top thin 1+50, bottom thin 1+50, horizontal thin 1+50; firstColumnStripe: left thin 1+50, right thin 1+50; firstHeaderCell: bold, color 0; firstSubtotalRow: bold, color 0, fill 0-35; secondSubtotalRow: bold, color 1, fill 0-15; firstColumnSubheading: bottom thin 0-15; firstRowSubheading: color 0, fill 0-35, bottom thin 0-15, horizontal thin 0-15; secondRowSubheading: fill 0-15, bottom thin 0-15; pageFieldLabels: top thin 0-15, bottom thin 0-15; pageFieldValues: top thin 0-15, bottom thin 0-15',
  ],
  [
    'PivotStyleLight23 4, PivotStyleLight24 5, PivotStyleLight25 6, PivotStyleLight26 7, PivotStyleLight27 8, PivotStyleLight28 9',
    'wholeTable: color accent-25, left thin accent, right thin accent, top thin accent, bottom thin accent, vertical thin accent; headerRow: color accent-25, bottom thin accent; totalRow: color accent-25, top thin accent; firstColumn: color accent-25; firstRowStripe: fill accent+80, top thin 1+50, bottom thin 1+50; firstColumnStripe: fill accent+80; firstSubtotalColumn: color accent-25; firstSubtotalRow: color accent-25; secondSubtotalRow: color accent-25; pageFieldLabels: color accent-25',
  ],
  [
    'PivotStyleLight22',
    'wholeTable: color 1, left thin 1+50, right thin 1+50, top thin 1+50, bottom thin 1+50, vertical thin 1+50; headerRow: bold, color 1, bottom thin 1+50; totalRow: bold, color 1, top thin 1+50; firstColumn: bold, color 1; firstRowStripe: fill 0-15, top thin 1+50, bottom thin 1+50; firstColumnStripe: fill 0-15; firstSubtotalColumn: bold, color 1, left thin 0-35, right thin 0-35; firstSubtotalRow: bold, color 1; secondSubtotalRow: bold, color 1; pageFieldLabels: bold, color 1',
  ],
  [
    'PivotStyleLight16 4, PivotStyleLight17 5, PivotStyleLight18 6, PivotStyleLight19 7, PivotStyleLight20 8, PivotStyleLight21 9',
    'headerRow: bold, color 1, fill accent+80, bottom thin accent+40; totalRow: bold, color 1, fill accent+80, top thin accent+40; firstRowStripe: fill 0-15; firstColumnStripe: fill 0-15, left thin 0-25, right thin 0-25; firstSubtotalColumn: fill 0-15; firstSubtotalRow: bold, color 1, top thin accent, bottom thin accent; secondSubtotalRow: bold, color 1; firstRowSubheading: bold, color 1, bottom thin accent+40; secondRowSubheading: bold, color 1; pageFieldLabels: fill accent+80, bottom thin accent+40; pageFieldValues: fill accent+80, bottom thin accent+40',
  ],
  [
    'PivotStyleLight15',
    'headerRow: bold, color 1, fill 0-15, bottom thin 0-35; totalRow: bold, color 1, fill 0-15, top thin 0-35; firstRowStripe: fill 0-15; firstColumnStripe: fill 0-15, left thin 0-25, right thin 0-25; firstSubtotalColumn: fill 0-15; firstSubtotalRow: bold, color 1, top thin 1+50, bottom thin 1+50; secondSubtotalRow: bold, color 1; firstRowSubheading: bold, color 1, bottom thin 0-35; secondRowSubheading: bold, color 1; pageFieldLabels: fill 0-15, bottom thin 0-35; pageFieldValues: fill 0-15, bottom thin 0-35',
  ],
  [
    'PivotStyleLight10 5, PivotStyleLight11 6, PivotStyleLight12 7, PivotStyleLight13 8, PivotStyleLight14 9, PivotStyleLight9 4',
    'wholeTable: color accent-25, horizontal thin accent+80; headerRow: bold, color 1, left medium accent, right medium accent, top medium accent, bottom medium accent, horizontal thin 0; totalRow: bold, color 1, left medium accent, right medium accent, top medium accent, bottom medium accent; firstColumn: right thin accent; firstRowStripe: left thin accent+60, right thin accent+60, top thin accent+60, bottom thin accent+60; firstColumnStripe: left thin accent, right thin accent, top thin accent, bottom thin accent; firstSubtotalRow: bold, color 1, fill accent+80, top thin accent+60, bottom thin accent+60; secondSubtotalRow: bold, color 1; secondColumnSubheading: top thin accent+80; thirdColumnSubheading: top thin accent+80; firstRowSubheading: bold, color 1, fill accent+80, bottom thin 0; secondRowSubheading: bold, color 1',
  ],
  [
    'PivotStyleLight8',
    'wholeTable: color 1, horizontal thin 0-15; headerRow: bold, color 1, left medium 1+50, right medium 1+50, top medium 1+50, bottom medium 1+50, horizontal thin 0; totalRow: bold, color 1, left medium 1+50, right medium 1+50, top medium 1+50, bottom medium 1+50; firstColumn: right thin 1+50; firstRowStripe: left thin 0-35, right thin 0-35, top thin 0-35, bottom thin 0-35; firstColumnStripe: left thin 0-45, right thin 0-45, top thin 0-45, bottom thin 0-45; firstSubtotalRow: bold, color 1, fill 0-15, top thin 0-35, bottom thin 0-35; secondSubtotalRow: bold, color 1; secondColumnSubheading: top thin 0-35; firstRowSubheading: bold, color 1, fill 0-15, bottom thin 0; secondRowSubheading: bold, color 1',
  ],
  [
    'PivotStyleLight3 5, PivotStyleLight4 6, PivotStyleLight5 7, PivotStyleLight6 8, PivotStyleLight7 9',
    'wholeTable: color 1, horizontal thin accent+80; headerRow: bold, color 1, top thin accent, bottom thin accent; totalRow: bold, color 1, fill 0, top thin accent, bottom thin accent; firstRowStripe: fill accent+80, top thin accent+60, bottom thin accent+60; firstColumnStripe: fill accent+80, left thin accent+60, right thin accent+60, top thin accent+60, bottom thin accent+60, vertical thin accent+60, horizontal thin accent+60; firstSubtotalRow: bold, color 1; secondSubtotalRow: bold, color accent; firstRowSubheading: bold, color 1; secondRowSubheading: bold, color accent; pageFieldLabels: top thin accent, bottom thin accent; pageFieldValues: top thin accent, bottom thin accent',
  ],
  [
    'PivotStyleLight2 4',
    'wholeTable: color 1, horizontal thin accent+80; headerRow: bold, color 1, top thin accent, bottom thin accent; totalRow: bold, color 1, fill 0, top thin accent, bottom thin accent; firstRowStripe: fill accent+80, top thin accent+60, bottom thin accent+60; firstColumnStripe: fill accent+80, left thin accent+60, right thin accent+60, top thin accent+60, bottom thin accent+60, vertical thin accent+60, horizontal thin accent+60; firstSubtotalRow: bold, color 1; secondSubtotalRow: color accent; firstRowSubheading: bold, color 1; secondRowSubheading: color accent; pageFieldLabels: top thin accent, bottom thin accent; pageFieldValues: top thin accent, bottom thin accent',
  ],
  [
    'PivotStyleLight1',
    'wholeTable: color 1, horizontal thin 0-15; headerRow: bold, color 1, top thin 1+50, bottom thin 1+50; totalRow: bold, color 1, fill 0, top thin 1+50, bottom thin 1+50; firstRowStripe: fill 0-15, top thin 0-35, bottom thin 0-35; firstColumnStripe: fill 0-15, left thin 0-35, right thin 0-35, top thin 0-35, bottom thin 0-35, vertical thin 0-35, horizontal thin 0-35; firstSubtotalRow: bold, color 1; secondSubtotalRow: bold, color 1+50; firstRowSubheading: bold, color 1; secondRowSubheading: bold, color 1+50; pageFieldLabels: top thin 1+50, bottom thin 1+50; pageFieldValues: top thin 1+50, bottom thin 1+50',
  ],
  [
    'PivotStyleDark23 4, PivotStyleDark24 5, PivotStyleDark25 6, PivotStyleDark26 7, PivotStyleDark27 8, PivotStyleDark28 9',
    'wholeTable: color accent+80, fill accent, vertical thin 0; headerRow: fill accent-25, bottom medium 0; totalRow: bold, color 0, top medium 0; firstColumn: fill accent-25; secondRowStripe: fill accent+40; secondColumnStripe: fill accent+40; firstHeaderCell: bold, color 0; firstSubtotalRow: color accent+80; secondSubtotalRow: bold, color 0; firstRowSubheading: bold, color 0; secondRowSubheading: bold, color 0; pageFieldLabels: fill accent-25',
  ],
  [
    'PivotStyleDark22',
    'wholeTable: color 0-15, fill 0-50, vertical thin 0; headerRow: fill 1+50, bottom medium 0; totalRow: bold, color 0, top medium 0; firstColumn: fill 1+50; secondRowStripe: fill 0-45; secondColumnStripe: fill 0-45; firstHeaderCell: bold, color 0; firstSubtotalRow: bold, color 0-15; secondSubtotalRow: bold, color 1; firstRowSubheading: bold, color 0; secondRowSubheading: bold, color 0; pageFieldLabels: fill 1+50',
  ],
  [
    'PivotStyleDark16 4, PivotStyleDark17 5, PivotStyleDark18 6, PivotStyleDark19 7, PivotStyleDark20 8, PivotStyleDark21 9',
    'wholeTable: color accent+80, fill accent; headerRow: bold, color 0, fill 1; totalRow: bold, color 0, fill 1; firstRowStripe: top thin accent+40, bottom thin accent+40; firstColumnStripe: left thin accent+40, right thin accent+40; firstSubtotalColumn: fill accent-25, left thin accent+40, right thin accent+40, top thin accent+40, bottom thin accent+40; firstSubtotalRow: bold, color 0; firstColumnSubheading: bottom thin accent+40; firstRowSubheading: bold, color 0, fill accent-25; secondRowSubheading: bold, color 0; pageFieldLabels: bold, color 0',
  ],
  [
    'PivotStyleDark15 4',
    'wholeTable: color 0-15, fill 0-45; headerRow: bold, color 0, fill 1; totalRow: bold, color 0, fill 1; firstRowStripe: top thin 0-35, bottom thin 0-35; firstColumnStripe: left thin 0-25, right thin 0-25; firstSubtotalColumn: fill 1+50, left thin 0-35, right thin 0-35, top thin 0-35, bottom thin 0-35; firstSubtotalRow: bold, color 0; firstColumnSubheading: bottom thin 0-35; firstRowSubheading: bold, color 0, fill 1+50, bottom thin accent+80; secondRowSubheading: bold, color 0; pageFieldLabels: bold, color 0',
  ],
  [
    'PivotStyleDark10 5, PivotStyleDark11 6, PivotStyleDark12 7, PivotStyleDark13 8, PivotStyleDark14 9, PivotStyleDark9 4',
    'wholeTable: color 1, fill accent+80, left medium 1+50, right medium 1+50, top medium 1+50, bottom medium 1+50; headerRow: bold, color 0, fill 1+25; totalRow: bold, color 0, fill 1+25; secondRowStripe: top thin accent+60, bottom thin accent+60; firstColumnStripe: left thin accent+40, right thin accent+40; secondColumnStripe: left thin accent+40, right thin accent+40; firstSubtotalRow: bold, color 1, fill accent+60; secondColumnSubheading: top medium accent+80; thirdColumnSubheading: top medium accent+80; firstRowSubheading: bold, color 1, fill accent+60, bottom medium accent+80; secondRowSubheading: bold, color 1; pageFieldLabels: left medium 1+50, top medium 1+50, bottom medium 1+50; pageFieldValues: right medium 1+50, top medium 1+50, bottom medium 1+50',
  ],
  [
    'PivotStyleDark8',
    'wholeTable: color 1, fill 0-15, left medium 1+50, right medium 1+50, top medium 1+50, bottom medium 1+50; headerRow: bold, color 0, fill 1+25; totalRow: bold, color 0, fill 1+25; secondRowStripe: top thin 0-25, bottom thin 0-25; firstColumnStripe: left thin 0-45, right thin 0-45; secondColumnStripe: left thin 0-45, right thin 0-45; firstSubtotalRow: bold, color 1, fill 0-25; secondColumnSubheading: top medium 0-25; thirdColumnSubheading: top medium 0-25; firstRowSubheading: bold, color 1, fill 0-25, bottom medium 0-15; secondRowSubheading: bold, color 1; pageFieldLabels: left medium 1+50, top medium 1+50, bottom medium 1+50; pageFieldValues: right medium 1+50, top medium 1+50, bottom medium 1+50',
  ],
  [
    'PivotStyleDark2 4, PivotStyleDark3 5, PivotStyleDark4 6, PivotStyleDark5 7, PivotStyleDark6 8, PivotStyleDark7 9',
    'wholeTable: color 1, fill accent+60, horizontal thin accent+80; headerRow: bold, color 0, fill accent-50, bottom thin accent, horizontal thin accent-50; totalRow: bold, color 0, fill accent-50; secondRowStripe: fill accent+40; secondColumnStripe: left thin accent+80, right thin accent+80; firstSubtotalRow: bold, color 1, bottom thin accent+80; firstRowSubheading: bold, color 1, fill accent+80, top thin accent+40, bottom thin accent+40; secondRowSubheading: bold, color 1; pageFieldLabels: bold, color 0, fill accent-50, horizontal thin accent-50; pageFieldValues: color 0, fill accent-50, horizontal thin accent-50',
  ],
  [
    'PivotStyleDark1',
    'wholeTable: color 1, fill 0-25, horizontal thin 0-15; headerRow: bold, color 0, fill 1+50, bottom thin 0, horizontal thin 1+50; totalRow: bold, color 0, fill 1+50; secondRowStripe: fill 0-35; secondColumnStripe: left thin 0-15, right thin 0-15; firstSubtotalRow: bold, color 1, bottom thin 0-35; firstRowSubheading: bold, color 1, fill 0-15, top thin 0-35, bottom thin 0-35; secondRowSubheading: bold, color 1; pageFieldLabels: bold, color 0, fill 1+50, horizontal thin 1+50; pageFieldValues: color 0, fill 1+50, horizontal thin 1+50',
  ],
];
