/** What a range consists of. */
export const c_oRangeType = { Range: 0, Col: 1, Row: 2, All: 3 } as const;
export type c_oRangeType = (typeof c_oRangeType)[keyof typeof c_oRangeType];
