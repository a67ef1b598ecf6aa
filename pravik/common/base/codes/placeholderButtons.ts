/** What the buttons of an empty placeholder insert. */
export const PlaceholderButtonType = {
  Image: 0,
  ImageUrl: 1,
  Table: 2,
  Chart: 3,
  Audio: 4,
  Video: 5,
  SmartArt: 6,
} as const;
export type PlaceholderButton = (typeof PlaceholderButtonType)[keyof typeof PlaceholderButtonType];
