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

/** A strong colour need not become as light as a grey to be read on dark paper, and would be none any more. */
const strongShare = 0.65;

/**
 * Turns the lightness that the eye sees round between the dark paper and white, and leaves the hue alone. What is written
 * in dark letters on a light marker is then read in light ones on a dark marker.
 */
export function darkModeCorrectColor2(r: number, g: number, b: number): { R: number; G: number; B: number } {
  const seen = lightness(r, g, b);
  const share = 1 - (1 - strongShare) * (spread(r, g, b) / 255);
  const wanted = paper + (255 - seen) * ((255 - paper) / 255) * share;
  // Lighter with white, darker with black.
  const turn = (channel: number): number =>
    Math.round(wanted > seen ? 255 - ((255 - channel) * (255 - wanted)) / (255 - seen) : (channel * wanted) / seen);
  return { R: turn(r), G: turn(g), B: turn(b) };
}
