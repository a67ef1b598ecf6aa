/** Which ligatures a text asks for. The kinds are joined as bits. */
export const LigaturesType = {
  None: 0,
  Standard: 1,
  Contextual: 2,
  Historical: 4,
  Discretional: 8,
  StandardContextual: 3,
  StandardHistorical: 5,
  ContextualHistorical: 6,
  StandardDiscretional: 9,
  ContextualDiscretional: 10,
  HistoricalDiscretional: 12,
  StandardContextualHistorical: 7,
  StandardContextualDiscretional: 11,
  StandardHistoricalDiscretional: 13,
  ContextualHistoricalDiscretional: 14,
  All: 15,
} as const;
export type LigaturesType = (typeof LigaturesType)[keyof typeof LigaturesType];
