export interface ColorChannels {
  R: number;
  G: number;
  B: number;
  A: number;
}

/**
 * The channels of a colour in hexadecimal digits, with or without "#": one digit for each channel in a text of three or
 * four, else two. Without a fourth channel the colour is opaque.
 */
export function RgbaHexToRGBA(text: string): ColorChannels {
  const digits = text.replace('#', '');
  const isShort = digits.length < 6;
  const channel = (index: number): number => {
    const value = isShort ? digits.slice(index, index + 1).repeat(2) : digits.slice(index * 2, index * 2 + 2);
    return Number.parseInt(value, 16);
  };
  const A = channel(3);
  return { R: channel(0) || 0, G: channel(1) || 0, B: channel(2) || 0, A: Number.isNaN(A) ? 255 : A };
}
