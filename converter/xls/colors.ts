import { standardPalette } from '../xlsx/tables/colors.ts';
import type { XmlElement } from '../xml/XmlElement.ts';
import type { Cursor } from './Cursor.ts';

/** What an element says of its colour. */
export type ColorAttributes = Readonly<Record<string, string | number>>;

export const hexColor = (rgb: number): string => rgb.toString(16).toUpperCase().padStart(6, '0');

const firstOwnColor = 8;
const systemText = 64;
const systemBackground = 65;
/** What boxes with hints have. */
const hintBackground = 80;

/** The usual themes since certain versions, the latest first: the colours that differ from those of the first one. */
const usualThemes: readonly (readonly [since: number, colors: readonly number[]])[] = [
  [202_300, [0xe8e8e8, 0x0e2841, 0x156082, 0xe97132, 0x196b24, 0x0f9ed5, 0xa02b93, 0x4ea72e, 0x467886, 0x96607d]],
  [164_011, [0xe7e6e6, 0x44546a, 0x4472c4, 0xed7d31, 0xa5a5a5, 0xffc000, 0x5b9bd5, 0x70ad47, 0x0563c1, 0x954f72]],
  [153_222, [0xe7e6e6, 0x44546a, 0x5b9bd5, 0xed7d31, 0xa5a5a5, 0xffc000, 0x4472c4, 0x70ad47, 0x0563c1, 0x954f72]],
];

/** The colours that a workbook calls by numbers, and those of its theme. */
export class Colors {
  private readonly palette = standardPalette.slice();
  private readonly theme = [
    ...[0xffffff, 0x000000, 0xeeece1, 0x1f497d, 0x4f81bd, 0xc0504d],
    ...[0x9bbb59, 0x8064a2, 0x4bacc6, 0xf79646, 0x0000ff, 0x800080],
  ];

  readPalette(body: Cursor): void {
    const count = body.short();
    for (let i = 0; i < count && firstOwnColor + i < this.palette.length; i++) {
      const [red = 0, green = 0, blue = 0] = body.take(4);
      this.palette[firstOwnColor + i] = (red << 16) | (green << 8) | blue;
    }
  }

  /** Takes the colours of a theme that a file only names. */
  useTheme(version: number): void {
    const [, colors = []] = usualThemes.find(([since]) => version >= since) ?? [];
    this.theme.splice(2, colors.length, ...colors);
  }

  /** Takes the colours of a theme's part. They stand there with the dark ones first. */
  readTheme(root: XmlElement | undefined): void {
    const entries = root?.find('a:themeElements', 'a:clrScheme')?.children ?? [];
    entries.forEach((entry, index) => {
      const color = entry.children[0];
      const rgb = Number.parseInt(color?.get('lastClr') ?? color?.get('val') ?? '', 16);
      if (index < this.theme.length && rgb >= 0) this.theme[index < 4 ? index ^ 1 : index] = rgb;
    });
  }

  rgb(index: number): number {
    if (index === systemBackground) return 0xffffff;
    if (index === hintBackground) return 0xffffe1;
    return this.palette[index] ?? 0;
  }

  attributes(index: number): ColorAttributes {
    if (index === systemText || index === systemBackground) return { indexed: index };
    return index < this.palette.length ? { rgb: `FF${hexColor(this.rgb(index))}` } : { auto: 1 };
  }

  /** A colour as newer programs add it to a format. */
  readFull(body: Cursor): ColorAttributes | undefined {
    const kind = body.short();
    const shade = body.signedShort() / 0x7fff;
    return this.shaded(kind, body.take(4), shade);
  }

  /** A colour of a condition. */
  readOfRule(body: Cursor): ColorAttributes | undefined {
    const kind = body.long();
    const parts = body.take(4);
    return this.shaded(kind, parts, body.double());
  }

  shaded(kind: number, parts: Uint8Array, shade: number): ColorAttributes | undefined {
    const [red = 0, green = 0, blue = 0] = parts;
    const tint = shade === 0 ? undefined : { tint: shade };
    if (kind === 1) return { ...this.attributes(red), ...tint };
    if (kind === 2) return { rgb: `FF${hexColor((red << 16) | (green << 8) | blue)}`, ...tint };
    const own = kind === 3 ? this.theme[red] : undefined;
    return own === undefined ? undefined : { rgb: `FF${hexColor(own)}`, ...tint };
  }
}
