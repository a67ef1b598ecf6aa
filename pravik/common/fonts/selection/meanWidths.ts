/**
 * The mean widths of fonts that the dictionary of fonts knows without one, by their names in lower case: the letters and
 * the space as often as they stand in running text, counted from an em of 2048. Those of Arabic fonts say how wide Arabic
 * text is in them.
 */
export const meanWidths: Readonly<Record<string, number>> = {
  aptos: 870,
  'aptos display': 870,
  'century gothic': 995,
  'avant garde': 995,
  'itc avant garde gothic': 995,
  'bookman old style': 1009,
  'itc bookman': 1009,
  bookman: 1009,
  century: 951,
  'century schoolbook': 951,
  'new century schoolbook': 951,
  'palatino linotype': 912,
  palatino: 912,
  'book antiqua': 912,
  'gill sans mt': 834,
  'gill sans': 834,
  'calibri light': 826,
  'traditional arabic': 676,
};
