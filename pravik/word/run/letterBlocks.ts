import {
  CombineBrackets,
  c_oSerEastAsianLayout,
  c_oSerProp_rPrType,
} from '../../common/base/codes/binary/documentProperties.ts';
import { g_oTextMeasurer } from '../../common/base/globals.ts';
import { FileStream } from '../../common/base/memory/FT_Stream2.ts';
import { properties } from '../../common/base/memory/itemFraming.ts';
import { keptBytes } from '../../common/base/records/keptItems.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { GetGraphemeWidth } from '../../common/fonts/graphemes.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { CMatrix } from '../../common/graphics/CMatrix.ts';
import { type Box, letterBox } from '../fields/drawnCodes/boxes.ts';
import { CRunSpace } from './elements/CRunSpace.ts';
import { CRunText } from './elements/CRunText.ts';

// East Asian text sets a few letters as one block: in two small rows, maybe between brackets, or across a vertical line, as a
// number of two digits stands there.

/** How far the middle of a letter stands above the line, in sizes of the letters. */
const middle = 0.36;
const spaceWidth = 0.25;
const brackets: Readonly<Record<number, string>> = {
  [CombineBrackets.round]: '()',
  [CombineBrackets.square]: '[]',
  [CombineBrackets.angle]: '〈〉',
  [CombineBrackets.curly]: '{}',
};

type Letter = CRunText | CRunSpace;

/** All lengths are millimetres. */
export interface LetterBlock {
  readonly width: number;
  readonly letters: readonly Letter[];
  /** Where letters stand from the start of the block on, each by its place there. */
  readonly places: ReadonlyMap<CRunElementBase, CMatrix>;
  /** The letters stand across the line. */
  readonly isAcross: boolean;
  readonly opening: Box | null;
  readonly closing: Box | null;
}

const layoutBytes = (textPr: CTextPr): Uint8Array | undefined =>
  textPr.kept && keptBytes(textPr, c_oSerProp_rPrType.EastAsianLayout);

/** Whether a run is a block: no line ends within it. */
export const isLetterBlock = (textPr: CTextPr): boolean => layoutBytes(textPr) !== undefined;

/** The block that the letters of a run make; null where they stand beside each other. */
export function letterBlockOf(elements: readonly CRunElementBase[], textPr: CTextPr): LetterBlock | null {
  const bytes = layoutBytes(textPr);
  if (!bytes) return null;
  const asked = new Map<number, number>();
  const stream = new FileStream(bytes);
  properties.read(stream, bytes.length, (item) => asked.set(item, bytes[stream.cur]!));
  const letters = elements.filter((one): one is Letter => one instanceof CRunText || one instanceof CRunSpace);
  const size = Math.max(0, ...letters.map((letter) => letter.GetFontSize())) * g_dKoef_pt_to_mm;
  if (!letters.length || !(size > 0)) return null;
  if (asked.get(c_oSerEastAsianLayout.Combine)) {
    const signs = brackets[asked.get(c_oSerEastAsianLayout.CombineBrackets) ?? 0];
    const bracket = (index: number): Box | null =>
      signs ? letterBox({ code: signs.codePointAt(index)!, textPr }, g_oTextMeasurer) : null;
    return combine(letters, size, bracket(0), bracket(1));
  }
  return asked.get(c_oSerEastAsianLayout.Vert) ? setAcross(letters, size) : null;
}

const ownWidth = (letter: Letter): number =>
  letter instanceof CRunSpace
    ? spaceWidth * letter.GetFontSize() * g_dKoef_pt_to_mm
    : GetGraphemeWidth(letter.GetGrapheme()) * letter.GetFontSize();

const widthOf = (letters: readonly Letter[]): number => letters.reduce((sum, letter) => sum + ownWidth(letter), 0);

/** Two rows of letters half as large, the upper one with the odd letter. */
function combine(letters: readonly Letter[], size: number, opening: Box | null, closing: Box | null): LetterBlock {
  const half = Math.ceil(letters.length / 2);
  const rows = [letters.slice(0, half), letters.slice(half)];
  const inner = Math.max(...rows.map(widthOf)) / 2;
  const start = opening?.width ?? 0;
  const places = new Map<CRunElementBase, CMatrix>();
  for (const [index, row] of rows.entries()) {
    const y = size * (middle / 2 - middle + (index ? 1 : -1) / 4);
    let x = start + (inner - widthOf(row) / 2) / 2;
    for (const letter of row) {
      places.set(letter, matrix(0.5, 0, 0, 0.5, x, y));
      x += ownWidth(letter) / 2;
    }
  }
  return { width: start + inner + (closing?.width ?? 0), letters, places, isAcross: false, opening, closing };
}

/** Letters that go up across the line, pressed together where they would reach beyond it. */
function setAcross(letters: readonly Letter[], size: number): LetterBlock {
  const length = widthOf(letters);
  const scale = Math.min(1, size / length);
  const places = new Map<CRunElementBase, CMatrix>();
  let y = -middle * size + (length * scale) / 2;
  for (const letter of letters) {
    places.set(letter, matrix(0, -scale, 1, 0, (0.5 + middle) * size, y));
    y -= ownWidth(letter) * scale;
  }
  return { width: size, letters, places, isAcross: true, opening: null, closing: null };
}

function matrix(sx: number, shy: number, shx: number, sy: number, tx: number, ty: number): CMatrix {
  const made = new CMatrix();
  made.SetValues(sx, shy, shx, sy, tx, ty);
  return made;
}

/** Gives each letter a share of the block, so that the cursor can stand between them. */
export function shareBlock(elements: readonly CRunElementBase[], textPr: CTextPr): void {
  const block = letterBlockOf(elements, textPr);
  if (!block) return;
  const share = block.width / block.letters.length;
  for (const letter of block.letters) letter.Widen(share - letter.GetWidth());
}
