/** How the interface asks to sort. */
export const c_oKweSortOptions = { Ascending: 1, Descending: 2, ByColorFill: 3, ByColorFont: 4 } as const;
export type c_oKweSortOptions = (typeof c_oKweSortOptions)[keyof typeof c_oKweSortOptions];
