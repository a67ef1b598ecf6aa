export interface UserColor {
  r: number;
  g: number;
  b: number;
  a: number;
}

/** The same number for the same text, spread over 32 bits. */
function hash(text: string): number {
  let value = 0x811c9dc5;
  for (let i = 0; i < text.length; i++) value = Math.imul(value ^ text.charCodeAt(i), 0x01000193);
  return (value ^ (value >>> 15)) >>> 0;
}

function fromHsl(hue: number, saturation: number, lightness: number): UserColor {
  const chroma = saturation * Math.min(lightness, 1 - lightness);
  const channel = (offset: number): number => {
    const k = (offset + hue / 30) % 12;
    return Math.round(255 * (lightness - chroma * Math.max(-1, Math.min(k - 3, 9 - k, 1))));
  };
  return { r: channel(0), g: channel(8), b: channel(4), a: 255 };
}

/** The hue of a person by his id or name, in degrees. */
export const hueOf = (person: string): number => hash(person) % 360;

/** The hues of people who have the document open, where others among them have nearly the same. */
let hues: ReadonlyMap<string, number> = new Map();
export function setUserHues(present: ReadonlyMap<string, number>): void {
  hues = present;
}

const given = new Map<string, UserColor>();
/** Somebody who is no person has a colour of their own, in every tone. */
export function setUserColorById(userId: string, color: UserColor): void {
  given.set(userId, color);
}

/**
 * The colour in which a user is shown, always the same one; who has no id is known by name. Variant 0 is the strong tone of
 * what is current, 1 that of marks, and any other the pale tone of what lies behind text.
 */
export function getUserColorById(userId: string, userName?: string | null, variant: number | boolean = -1): UserColor {
  const own = given.get(userId);
  if (own) return { ...own };
  const person = userId || (userName ?? '');
  const hue = hues.get(person) ?? hueOf(person);
  if (variant === 0) return fromHsl(hue, 0.65, 0.72);
  if (variant === 1 || variant === false) return fromHsl(hue, 0.6, 0.45);
  return fromHsl(hue, 0.65, 0.86);
}
