// The slots of a theme's colours. A slot is both the key of a colour map and a place in a colour scheme.

export const g_clr_accent1 = 0;
export const g_clr_accent2 = 1;
export const g_clr_accent3 = 2;
export const g_clr_accent4 = 3;
export const g_clr_accent5 = 4;
export const g_clr_accent6 = 5;
export const g_clr_bg1 = 6;
export const g_clr_bg2 = 7;
export const g_clr_dk1 = 8;
export const g_clr_dk2 = 9;
export const g_clr_folHlink = 10;
export const g_clr_hlink = 11;
export const g_clr_lt1 = 12;
export const g_clr_lt2 = 13;
/** The placeholder: what refers to a style of the theme puts its own colour in its place. */
export const g_clr_phClr = 14;
export const g_clr_tx1 = 15;
export const g_clr_tx2 = 16;

/** The slots that a colour scheme can fill. */
export const g_clr_MIN = g_clr_accent1;
export const g_clr_MAX = g_clr_lt2;

/** The colours of a scheme in the order of files and of the interface. */
export const schemeOrder: readonly number[] = [
  g_clr_dk1,
  g_clr_lt1,
  g_clr_dk2,
  g_clr_lt2,
  g_clr_accent1,
  g_clr_accent2,
  g_clr_accent3,
  g_clr_accent4,
  g_clr_accent5,
  g_clr_accent6,
  g_clr_hlink,
  g_clr_folHlink,
];

export const schemeColorNames: readonly string[] = [
  'accent1',
  'accent2',
  'accent3',
  'accent4',
  'accent5',
  'accent6',
  'bg1',
  'bg2',
  'dk1',
  'dk2',
  'folHlink',
  'hlink',
  'lt1',
  'lt2',
  'phClr',
  'tx1',
  'tx2',
];

/** The names that text documents have for the twelve colours of a scheme. */
export const wordSchemeColorNames: Readonly<Record<number, string>> = {
  [g_clr_accent1]: 'accent1',
  [g_clr_accent2]: 'accent2',
  [g_clr_accent3]: 'accent3',
  [g_clr_accent4]: 'accent4',
  [g_clr_accent5]: 'accent5',
  [g_clr_accent6]: 'accent6',
  [g_clr_dk1]: 'dark1',
  [g_clr_dk2]: 'dark2',
  [g_clr_folHlink]: 'followedHyperlink',
  [g_clr_hlink]: 'hyperlink',
  [g_clr_lt1]: 'light1',
  [g_clr_lt2]: 'light2',
};
