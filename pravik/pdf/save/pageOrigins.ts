/** Where an added page comes from: nowhere, the opened file itself, or another one. */
export const pageOrigins = { empty: 0, own: 1, other: 2 } as const;
