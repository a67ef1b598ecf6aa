/** The lightness, 0 to 255, that the eye gives a colour. */
const lightness = (r: number, g: number, b: number): number => 0.299 * r + 0.587 * g + 0.114 * b;

const spread = (r: number, g: number, b: number): number => Math.max(r, g, b) - Math.min(r, g, b);

/** Black, white and the greys: what paper and ink are made of, and what dark mode turns round. */
export const isPaperOrInk = (r: number, g: number, b: number): boolean => spread(r, g, b) < 10;

/** Colours that cannot be read on a dark page: greys, and everything nearly black. */
export const isDarkOnDark = (r: number, g: number, b: number): boolean =>
  isPaperOrInk(r, g, b) || lightness(r, g, b) < 60;

/** The page's own colour in dark mode: white paper becomes this grey, black ink white. */
const paper = 51;

/** Turns the lightness of a colour round between the dark paper and white, and leaves its hue alone. */
export function darkModeCorrectColor2(r: number, g: number, b: number): { R: number; G: number; B: number } {
  const top = Math.max(r, g, b);
  const bottom = Math.min(r, g, b);
  // Channels keep their distances, so that the hue stays, while the middle between the outer two is mirrored.
  const mirrored = 255 - (top + bottom);
  const scale = (255 - paper) / 255;
  const turn = (channel: number): number =>
    Math.min(255, Math.max(0, Math.round(paper + (channel + mirrored) * scale)));
  return { R: turn(r), G: turn(g), B: turn(b) };
}
