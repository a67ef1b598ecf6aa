import { c_oKweVAlign, EUnderline } from '../../common/base/codes/cellFormatting.ts';
import { align_Center, align_Left, align_Right } from '../../common/base/codes/textFormatting.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { headerPartsOf, headerSides } from '../pages/headerParts.ts';
import type { ShownText } from '../sheet/cellValues.ts';
import { Align } from '../styles/Align.ts';
import { g_oColorManager, RgbColor } from '../styles/colors.ts';
import { Font } from '../styles/Font.ts';
import { layCellText } from './cellText.ts';
import type { Box } from './SheetMetrics.ts';

/** What the codes of a header stand for on one page. */
export interface HeaderFields {
  page: number;
  pages: number;
  sheet: string;
  file: string;
}

const headerFont = (): Font => Object.assign(new Font(), { fn: Font.defaultName, fs: 10 });

/**
 * "&" and what follows it: a font in quotes, a colour, a colour of the theme with how much lighter or darker it is in
 * percent, a size, a page number with a number added, or one letter.
 */
const codes = /&(?:"([^"]*)"|K([\dA-F]{6})|K(\d\d)([+-]\d{3})|(\d{1,3})|P([+-]\d+)?|([\s\S]))/gi;

/** The left, the middle and the right part of a header or footer, as pieces of text with their fonts. */
export function readHeader(source: string, fields: HeaderFields): Record<'L' | 'C' | 'R', ShownText[]> {
  const parts: Record<'L' | 'C' | 'R', ShownText[]> = { L: [], C: [], R: [] };
  const now = new Date();
  let part: 'L' | 'C' | 'R' = 'C';
  let font = headerFont();
  const add = (text: string): void => {
    if (text) parts[part].push({ text, format: font } as ShownText);
  };
  const change = (values: Partial<Font>): void => {
    font = Object.assign(font.clone(), values);
  };
  let end = 0;
  for (const match of source.matchAll(codes)) {
    add(source.slice(end, match.index));
    end = match.index + match[0].length;
    const [, name, color, themeColor, tint, size, added, letter] = match;
    if (name !== undefined) {
      const [family, style = ''] = name.split(',');
      change({ ...(family && family !== '-' && { fn: family }), b: /bold/i.test(style), i: /italic/i.test(style) });
    } else if (color) change({ c: new RgbColor(Number.parseInt(color, 16)) });
    else if (themeColor) change({ c: g_oColorManager.getThemeColor(Number(themeColor), Number(tint) / 100 || null) });
    else if (size) change({ fs: Number(size) });
    else if (letter === undefined) {
      if (/^&p/i.test(match[0])) add(String(fields.page + Number(added ?? 0)));
    } else
      switch (letter.toUpperCase()) {
        case 'L':
        case 'C':
        case 'R':
          part = letter.toUpperCase() as typeof part;
          font = headerFont();
          break;
        case 'N':
          add(String(fields.pages));
          break;
        case 'D':
          add(now.toLocaleDateString());
          break;
        case 'T':
          add(now.toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' }));
          break;
        case 'F':
          add(fields.file);
          break;
        case 'A':
          add(fields.sheet);
          break;
        case 'B':
          change({ b: !font.b });
          break;
        case 'I':
          change({ i: !font.i });
          break;
        case 'U':
          change({ u: font.u ? EUnderline.underlineNone : EUnderline.underlineSingle });
          break;
        case 'S':
          change({ s: !font.s });
          break;
        case '&':
          add('&');
      }
  }
  add(source.slice(end));
  return parts;
}

const sides = { L: align_Left, C: align_Center, R: align_Right } as const;

/** A picture of a header or footer. */
export interface PictureInHeader {
  readonly size: { readonly w: number; readonly h: number };
}
/** A code for a picture, and what stands before it in its part. */
const pictureCode = /^((?:[^&]|&[^G])*)&G/i;

/**
 * Draws a header or a footer into its room on the page. Pictures stand beside the text of their part; where that is, those
 * who ask for them draw them.
 */
export function drawHeader<Picture extends PictureInHeader>(
  graphics: CGraphicsBase,
  source: string,
  fields: HeaderFields,
  box: Box,
  ver: number,
  pictureOf: (side: 'L' | 'C' | 'R') => Picture | null,
): [picture: Picture, box: Box][] {
  const parts = readHeader(source, fields);
  const sources = headerPartsOf(source);
  const pictures: [Picture, Box][] = [];
  for (const side of headerSides) {
    const before = pictureCode.exec(sources[side])?.[1];
    const picture = before === undefined ? null : pictureOf(side);
    const hor = sides[side];
    const align = (across: number): Align => new Align({ hor: across, ver: picture ? c_oKweVAlign.Bottom : ver });
    const text = parts[side].length ? layCellText(parts[side], align(hor), false, box.w) : null;
    if (!picture) {
      text?.draw(graphics, box);
      continue;
    }
    const { w, h } = picture.size;
    const y = ver === c_oKweVAlign.Top ? box.y : box.y + box.h - h;
    const length = w + (text?.width ?? 0);
    const start = box.x + (hor === align_Left ? 0 : (box.w - length) / (hor === align_Center ? 2 : 1));
    // A part begins with its picture, or it ends with it.
    const isFirst = readHeader(`&${side}${before}`, fields)[side].length === 0;
    pictures.push([picture, { x: isFirst ? start : start + length - w, y, w, h }]);
    const beside = { x: isFirst ? start + w : start, y, w: length - w, h };
    if (text) layCellText(parts[side], align(align_Left), false, length).draw(graphics, beside);
  }
  return pictures;
}

/** Draws a word into the middle of a box. */
export function drawLabel(graphics: CGraphicsBase, text: string, box: Box): void {
  const align = new Align({ hor: align_Center, ver: c_oKweVAlign.Center });
  layCellText([{ text, format: headerFont() } as ShownText], align, false, box.w).draw(graphics, box);
}
