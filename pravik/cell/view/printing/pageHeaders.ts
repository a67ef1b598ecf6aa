import { c_oKweVAlign, EUnderline } from '../../../common/base/codes/cellFormatting.ts';
import {
  align_Center,
  align_Left,
  align_Right,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../../common/base/codes/textFormatting.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { g_oDefaultCultureInfo } from '../../../common/numbers/culture.ts';
import { browserTag } from '../../../common/numbers/cultureTable.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import { dateToSerial } from '../../../common/numbers/serialDates.ts';
import { getFormatByStandardId } from '../../../common/numbers/standardFormats.ts';
import { headerColorOf } from '../../pages/headerColors.ts';
import { type HeaderSide, headerPartsOf, headerSides } from '../../pages/headerParts.ts';
import { type HeaderLook, readHeaderRuns, usualHeaderSize } from '../../pages/headerRuns.ts';
import type { ShownText } from '../../sheet/cells/cellValues.ts';
import { Align } from '../../styles/Align.ts';
import { Font } from '../../styles/Font.ts';
import { layCellText } from '../painting/cellText.ts';
import type { Box } from '../SheetMetrics.ts';

/** What the codes of a header stand for on one page. */
export interface HeaderFields {
  page: number;
  pages: number;
  sheet: string;
  file: string;
}

const headerFont = (): Font => Object.assign(new Font(), { fn: Font.defaultName, fs: usualHeaderSize });
const underlines = [EUnderline.underlineNone, EUnderline.underlineSingle, EUnderline.underlineDouble] as const;

function fontOf({ name, size, isBold, isItalic, isStruck, underline, shift, color }: HeaderLook): Font {
  const font = Object.assign(headerFont(), { b: isBold, i: isItalic, s: isStruck, u: underlines[underline] });
  if (name) font.fn = name;
  if (size) font.fs = size;
  if (shift) font.va = shift > 0 ? vertalign_SuperScript : vertalign_SubScript;
  if (color) font.c = headerColorOf(color);
  return font;
}

/** Today as cells write it, whatever the language of the browser. */
function today(now: Date): string {
  const day = dateToSerial(now.getFullYear(), now.getMonth(), now.getDate()) ?? 0;
  return oNumFormatCache.get(getFormatByStandardId(14) ?? '')._formatToText(day);
}

/** What a code stands for on a page. Others say nothing there. */
function textOfCode(code: string, fields: HeaderFields): string {
  const now = new Date();
  switch (code[0]) {
    case 'P':
      return String(fields.page + Number(code.slice(1)));
    case 'N':
      return String(fields.pages);
    case 'D':
      return today(now);
    case 'T':
      return now.toLocaleTimeString([browserTag(g_oDefaultCultureInfo.Name), 'en'], {
        hour: '2-digit',
        minute: '2-digit',
      });
    case 'F':
      return fields.file;
    case 'A':
      return fields.sheet;
  }
  return '';
}

/** The left, the middle and the right part of a header or footer, as pieces of text with their fonts. */
export function readHeader(source: string, fields: HeaderFields): Record<HeaderSide, ShownText[]> {
  const parts = headerPartsOf(source);
  const read = (part: string): ShownText[] =>
    readHeaderRuns(part).flatMap(({ text, code, look }) => {
      const shown = code === undefined ? text : textOfCode(code, fields);
      return shown ? [{ text: shown, format: fontOf(look) }] : [];
    });
  return { L: read(parts.L), C: read(parts.C), R: read(parts.R) };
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
