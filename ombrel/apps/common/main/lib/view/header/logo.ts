import { RgbaHexToRGBA } from '#pravik/common/base/hexColor.ts';

export interface LogoRecord {
  image?: string;
  /** For dark backgrounds. */
  imageDark?: string;
  /** For light backgrounds. */
  imageLight?: string;
  url?: string;
  visible?: boolean;
}

export interface Branding {
  logo?: LogoRecord;
}

export interface Logo {
  image: string | undefined;
  /** The background behind the logo is light. */
  isLight: boolean;
}

/** Whether white text reads better than black on a colour, given as hex digits. */
export function isDarkColor(color: string): boolean {
  const { R, G, B } = RgbaHexToRGBA(color);
  return R * 0.299 + G * 0.587 + B * 0.114 < 150;
}

/** The logo that stands out from a background. */
export function logoFor({ logo }: Branding, background: string): Logo {
  const isDark = isDarkColor(background);
  const { image, imageDark, imageLight } = logo ?? {};
  const images = isDark ? [imageDark, image, imageLight] : [imageLight, image, imageDark];
  return { image: images.find(Boolean), isLight: !isDark };
}
