/*
 * Holds the built-in colour schemes and converts between two forms: a plain list of colours for
 * the interface, and the ClrScheme record of a theme. The table of hex strings is parsed once,
 * when the module loads. In the list a colour is known by its position, in the record by its slot
 * number, and schemeOrder translates one into the other in both directions. Lookups by name or
 * index build a new record each time, so a theme can change what it gets without altering the
 * built-in list.
 */
import { schemeOrder } from '../../base/codes/schemeColors.ts';
import { CreateUniColorRGB } from '../colors/CUniColor.ts';
import { ClrScheme } from './ClrScheme.ts';

/** A colour scheme as the interface shows it. */
export class CKweColorScheme {
  name: string;
  /** In the order dark 1, light 1, dark 2, light 2, the six accents, hyperlink, visited hyperlink. */
  colors: { r: number; g: number; b: number }[];

  /**
   * The array is kept as given and not copied, so it belongs to the scheme from here on.
   */
  constructor(name: string, colors: CKweColorScheme['colors']) {
    this.name = name;
    this.colors = colors;
  }

  get_name(): string {
    return this.name;
  }

  /**
   * Hands out the array itself. The built-in schemes are shared by all callers, so the result is
   * for reading only.
   */
  get_colors(): CKweColorScheme['colors'] {
    return this.colors;
  }

  /**
   * Both name and colours must match, so a renamed copy counts as another scheme. A position that
   * the other list lacks makes the two unequal.
   */
  isEqual(other: CKweColorScheme): boolean {
    return (
      this.name === other.name &&
      this.colors.every(({ r, g, b }, i) => {
        const color = other.colors[i];
        return color !== undefined && r === color.r && g === color.g && b === color.b;
      })
    );
  }
}

/** Names and colours, dark 2 and light 2 first; dark 1 is black and light 1 white throughout. */
const builtIn: readonly (readonly [name: string, colors: string])[] = [
  ['Office', '44546A E7E6E6 5B9BD5 ED7D31 A5A5A5 FFC000 4472C4 70AD47 0563C1 954F72'],
  ['Office 2007 - 2010', '1F497D EEECE1 4F81BD C0504D 9BBB59 8064A2 4BACC6 F79646 0000FF 800080'],
  ['Grayscale', '000000 F8F8F8 DDDDDD B2B2B2 969696 808080 5F5F5F 4D4D4D 5F5F5F 919191'],
  ['Blue Warm', '242852 ACCBF9 4A66AC 629DD1 297FD5 7F8FA9 5AA2AE 9D90A0 9454C3 3EBBF0'],
  ['Blue', '17406D DBEFF9 0F6FC6 009DD9 0BD0D9 10CF9B 7CCA62 A5C249 F49100 85DFD0'],
  ['Blue II', '335B74 DFE3E5 1CADE4 2683C6 27CED7 42BA97 3E8853 62A39F 6EAC1C B26B02'],
  ['Blue Green', '373545 CEDBE6 3494BA 58B6C0 75BDA7 7A8C8E 84ACB6 2683C6 6B9F25 9F6715'],
  ['Green', '455F51 E3DED1 549E39 8AB833 C0CF3A 029676 4AB5C4 0989B1 6B9F25 BA6906'],
  ['Green Yellow', '455F51 E2DFCC 99CB38 63A537 37A76F 44C1A3 4EB3CF 51C3F9 EE7B08 977B2D'],
  ['Yellow', '39302A E5DEDB FFCA08 F8931D CE8D3E EC7016 E64823 9C6A6A 2998E3 7F723D'],
  ['Yellow Orange', '4E3B30 FBEEC9 F0A22E A5644E B58B80 C3986D A19574 C17529 AD1F1F FFC42F'],
  ['Orange', '637052 CCDDEA E48312 BD582C 865640 9B8357 C2BC80 94A088 2998E3 8C8C8C'],
  ['Orange Red', '696464 E9E5DC D34817 9B2D1F A28E6A 956251 918485 855D5D CC9900 96A9A9'],
  ['Red Orange', '505046 EEECE1 E84C22 FFBD47 B64926 FF8427 CC9900 B22600 CC9900 666699'],
  ['Red', '323232 E5C243 A5300F D55816 E19825 B19C7D 7F5F52 B27D49 6B9F25 B26B02'],
  ['Red Violet', '454551 D8D9DC E32D91 C830CC 4EA6DC 4775E7 8971E1 D54773 6B9F25 8C8C8C'],
  ['Violet', '373545 DCD8DC AD84C6 8784C7 5D739A 6997AF 84ACB6 6F8183 69A020 8C8C8C'],
  ['Violet II', '632E62 EAE5EB 92278F 9B57D3 755DD9 665EB8 45A5ED 5982DB 0066FF 666699'],
  ['Median', '775F55 EBDDC3 94B6D2 DD8047 A5AB81 D8B25C 7BA79D 968C8C F7B615 704404'],
  ['Paper', '444D26 FEFAC9 A5B592 F3A447 E7BC29 D092A7 9C85C0 809EC2 8E58B6 7F6F6F'],
  ['Marquee', '5E5E5E DDDDDD 418AB3 A6B727 F69200 838383 FEC306 DF5327 F59E00 B2B2B2'],
];

/**
 * ED7D31 becomes 237, 125 and 49. The table holds six digits for each colour, so the unmasked red
 * stays within 255.
 */
const channels = (hex: string) => {
  const value = Number.parseInt(hex, 16);
  return { r: value >> 16, g: (value >> 8) & 0xff, b: value & 0xff };
};

/** The colour schemes that are always offered. */
export const g_oUserColorScheme: readonly CKweColorScheme[] = builtIn.map(
  ([name, colors]) => new CKweColorScheme(name, ['000000', 'FFFFFF', ...colors.split(' ')].map(channels)),
);

/** The interface form of a colour scheme. */
export function getKweColorScheme(scheme: ClrScheme): CKweColorScheme {
  // Walks the slots in interface order, so the result lines up with the built-in lists and isEqual
  // can compare them by position.
  const colors = schemeOrder.map((slot) => {
    // An empty slot is shown as black, which keeps the later colours in their places.
    const { R, G, B } = scheme.colors[slot]?.color?.RGBA ?? { R: 0, G: 0, B: 0 };
    return { r: R, g: G, b: B };
  });
  // A record without a name gets an empty one, since the interface form needs a string.
  return new CKweColorScheme(scheme.name ?? '', colors);
}

/** The place of an equal scheme in a list, or -1. */
export const getIndexColorSchemeInArray = (list: readonly CKweColorScheme[], scheme: CKweColorScheme): number =>
  list.findIndex((other) => other.isEqual(scheme));

function clrSchemeOf({ name, colors }: CKweColorScheme): ClrScheme {
  const scheme = new ClrScheme();
  scheme.name = name;
  // The fifth colour, at index 4, goes into the slot of the first accent. A list must not be
  // longer than schemeOrder, as the exclamation mark only quiets the type check.
  for (const [i, { r, g, b }] of colors.entries()) scheme.addColor(schemeOrder[i]!, CreateUniColorRGB(r, g, b));
  return scheme;
}

/** The built-in colour scheme of a name, as a new record; null where there is none. */
export function getColorSchemeByName(name: string): ClrScheme | null {
  // The name has to match exactly, including case and spaces.
  const scheme = g_oUserColorScheme.find((builtInScheme) => builtInScheme.name === name);
  return scheme ? clrSchemeOf(scheme) : null;
}

/**
 * Counts from 0, so 1 is 'Office 2007 - 2010'. A negative index or one past the end gives null.
 */
export const getColorSchemeByIdx = (index: number): ClrScheme | null =>
  g_oUserColorScheme[index] ? clrSchemeOf(g_oUserColorScheme[index]) : null;
