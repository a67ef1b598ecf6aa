/*
 * Measures and draws one sign of an equation, either from an outline designed here or from a glyph
 * of the mathematics font. `mergeProperties` settles which sign it is, `fixSize` then makes its
 * shape and size for a wanted length, `placeTop` sets its place and `draw` paints it. The calls
 * need that order, since each uses what the earlier ones stored. Outlines are all designed lying
 * down, and are mirrored or stood upright only when drawn.
 */
import { LOCATION_BOT, LOCATION_TOP } from '../../../common/base/codes/equations.ts';
import { g_dKoef_pt_to_mm } from '../../../common/base/units.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import type { CMathBase } from '../elements/CMathBase.ts';
import type { MathPart } from '../elements/parts.ts';
import { drawGrownGlyph, type GrownGlyph, getMathFont } from '../layout/mathFont.ts';
import { CMathPosition, CMathSize } from '../layout/records.ts';
import { type CGlyphOperator, drawFreely, type Outline } from './CGlyphOperator.ts';
import * as kinds from './glyphKinds.ts';
import { type GlyphKind, glyphKinds, OPERATOR_EMPTY, signOfKind } from './glyphKinds.ts';

/** The sides on which a sign stands, besides those above and below. */
export const LOCATION_LEFT = 2;
export const LOCATION_RIGHT = 3;
export const LOCATION_SEP = 4;

/**
 * The role of a sign. Delimiters and separators can be emptied by the character -1 in `getProps`,
 * and a group character gets a lower outline.
 */
export const OPER_DELIMITER = 0;
export const OPER_SEPARATOR = 1;
export const OPER_GROUP_CHAR = 2;
export const OPER_ACCENT = 3;

/** What somebody says of a sign: a character, or its kind without one. */
export interface OperatorProperties {
  /** -1 for no character. */
  readonly chr?: number | undefined;
  readonly type?: number | undefined;
  readonly loc?: number | undefined;
  /**
   * Unset counts as true; the defaults are not asked for it.
   */
  readonly grow?: boolean | undefined;
}

/** Brackets that open to the left, on whichever side of their content they stand: "]0, 1[". */
const rightBrackets = new Set<number | undefined>([
  ...[kinds.PARENTHESIS_RIGHT, kinds.BRACKET_SQUARE_RIGHT, kinds.BRACKET_ANGLE_RIGHT, kinds.WHITE_SQUARE_RIGHT],
  ...[kinds.HALF_SQUARE_RIGHT, kinds.HALF_SQUARE_RIGHT_UPPER],
]);

/**
 * Tells by exclusion: left, right and separator all count as upright.
 */
const isVertical = (loc: number): boolean => loc !== LOCATION_TOP && loc !== LOCATION_BOT;

/** A sign that grows with what it encloses or spans: a bracket, a bar, an arrow, an accent. */
export class COperator implements MathPart {
  readonly type: number;
  private readonly owner: CMathBase;
  typeOper: number | undefined = OPERATOR_EMPTY;
  code = -1;
  loc = LOCATION_TOP;
  bStretch = true;
  readonly size = new CMathSize();
  readonly pos = new CMathPosition();
  /**
   * Found by the character, not by `typeOper`. It is undefined for a character without an entry,
   * which is then taken from the font.
   */
  private kind: GlyphKind | undefined;
  private glyph: CGlyphOperator | null = null;
  private outline: Outline | null = null;
  /** The sign as the mathematics font has it, where it has no outline here. */
  private grown: GrownGlyph | null = null;

  constructor(owner: CMathBase, type: number) {
    this.owner = owner;
    this.type = type;
  }

  /** What the properties and the defaults come to. */
  getProps(properties: OperatorProperties, defaults: OperatorProperties): OperatorProperties {
    const isBracket = this.type === OPER_DELIMITER || this.type === OPER_SEPARATOR;
    let { type } = properties;
    // A character given without a kind keeps its kind undefined here, so that the default kind
    // does not override it.
    if (isBracket && properties.chr === -1) type = OPERATOR_EMPTY;
    else if (type === undefined && properties.chr === undefined) type = defaults.type;
    return { chr: properties.chr, type, loc: properties.loc ?? defaults.loc };
  }

  /**
   * Changes the sign but not its measurements: `size` and the shape stay as they were until
   * `fixSize` runs.
   */
  mergeProperties(properties: OperatorProperties, defaults: OperatorProperties): void {
    const { chr, type, loc = LOCATION_TOP } = this.getProps(properties, defaults);
    this.loc = loc;
    this.bStretch = properties.grow ?? true;
    // The sign's own character wins, then the default one, then the one that stands for the kind.
    // If none is found the sign is empty.
    this.code = type === OPERATOR_EMPTY ? -1 : (chr ?? defaults.chr ?? signOfKind(type) ?? -1);
    this.kind = glyphKinds.get(this.code);
    this.typeOper = this.code === -1 ? OPERATOR_EMPTY : (type ?? this.kind?.type);
  }

  Is_Empty(): boolean {
    return this.code === -1;
  }

  Get_Type(): number | undefined {
    return this.typeOper;
  }

  Get_CodeChr(): number {
    return this.code;
  }

  IsArrow(): boolean {
    return this.kind?.isArrow === true;
  }

  private get fontSize(): number {
    return this.owner.fontSize;
  }

  /** Makes the sign as long as what it stands beside, or as it is by nature. */
  fixSize(stretch: number): void {
    // Both shapes are dropped first, so that at most one exists afterwards and an empty sign draws
    // nothing.
    this.outline = null;
    this.grown = null;
    if (this.Is_Empty()) {
      Object.assign(this.size, { width: 0, height: 0, ascent: 0 });
      return;
    }
    const Glyph = this.kind?.Glyph;
    if (Glyph) this.fixOutline(new Glyph(this.fontSize), stretch);
    else this.fixGrown(stretch);
  }

  private fixOutline(glyph: CGlyphOperator, stretch: number): void {
    // Has to be set before measuring, because a group's sign is lower than a bracket.
    glyph.isOfGroup = this.type === OPER_GROUP_CHAR;
    const isUpright = isVertical(this.loc);
    // An upright outline follows the wanted length even when `bStretch` is false; a lying one then
    // keeps its natural length.
    const wanted = isUpright || this.bStretch ? stretch : 0;
    const natural = glyph.calcSize(wanted);
    // Never shorter than by nature: with a natural length of 5, a wanted 3 gives 5 and a wanted 12
    // gives 12.
    const length = Math.max(wanted, natural.width);
    this.glyph = glyph;
    this.outline = glyph.calcCoord(length);
    const along = isUpright ? Math.max(this.outline.W, length) : length;
    const [outer, inner] = glyph.margins;
    // At font size 36 the default margins 0.4 and 1.2 add 1.6 to the width of an upright sign.
    const beside = ((outer + inner) * this.fontSize) / 36;
    this.size.width = isUpright ? natural.height + beside : along;
    this.size.height = isUpright ? along : natural.height;
    this.size.ascent = this.size.height / 2;
  }

  private fixGrown(stretch: number): void {
    const font = getMathFont();
    if (!font) return;
    const scale = this.fontSize * g_dKoef_pt_to_mm;
    const isUpright = isVertical(this.loc);
    const isGrowing = this.bStretch && this.kind?.isFixed !== true;
    // The glyph shown may differ from the character, which `Get_CodeChr` still reports.
    const code = this.kind?.shown ?? this.code;
    // The font measures in parts of the font size: at a scale of 4, a wanted length of 10 is asked
    // for as 2.5.
    this.grown = isGrowing ? font.grow(code, isUpright, stretch / scale) : font.plain(code);
    const { left, right, top, bottom, advance } = this.grown;
    // An upright sign keeps the room of its advance, while a lying one is only as wide as its ink.
    this.size.width = (isUpright ? Math.max(advance, right) : right - left) * scale;
    this.size.height = (top - bottom) * scale;
    this.size.ascent = this.size.height / 2;
  }

  placeTop(x: number, top: number): void {
    this.pos.Set({ x, y: top });
  }

  Draw_Elements(state: ParagraphContentDrawState): void {
    const { x, y } = this.owner.ParaMath!.GetLinePosition(state.Line, state.Range);
    this.draw(x, y, state);
  }

  draw(x: number, y: number, { Graphics }: ParagraphContentDrawState): void {
    const left = x + this.pos.x;
    const top = y + this.pos.y;
    if (this.grown) {
      const scale = this.fontSize * g_dKoef_pt_to_mm;
      // Moves a lying glyph so that its ink begins at the left edge, to match the width taken in
      // `fixGrown`: with `left` -0.1 and a scale of 4 it shifts by 0.4.
      const start = isVertical(this.loc) ? 0 : -this.grown.left * scale;
      drawGrownGlyph(this.grown, Graphics, left + start, top + this.grown.top * scale, this.fontSize);
    }
    const { outline, glyph } = this;
    if (!outline || !glyph) return;
    const [XX, YY] = this.turn(outline);
    drawFreely(Graphics, () => {
      glyph.drawPath(
        Graphics,
        XX.map((at) => left + at),
        YY.map((at) => top + at),
      );
      Graphics.df();
    });
  }

  /** Outlines are designed to lie above what they belong to, with arrows that point to the left. */
  private turn({ XX, YY, W, H }: Outline): [XX: number[], YY: number[]] {
    const { loc, size, kind } = this;
    const along = kind?.isReversed ? XX.map((at) => W - at) : XX;
    // For upright signs the kind decides, not the side, so "]" keeps its shape when it opens an
    // expression.
    const isDown = isVertical(loc) ? rightBrackets.has(kind?.type) : loc === LOCATION_BOT;
    // A design that is already flipped and a sign that needs flipping cancel out.
    const across = isDown !== (kind?.isFlipped === true) ? YY.map((at) => H - at) : YY;
    if (!isVertical(loc)) {
      // Centres the outline where the sign is wider than it.
      const inset = (size.width - W) / 2;
      return [along.map((at) => at + inset), isDown ? across.map((at) => at + size.height - H) : across];
    }
    const inset = (size.height - W) / 2;
    // What is left of the thickness lies between a bracket and its content.
    const outer = (this.glyph!.margins[0] * this.fontSize) / 36;
    // With a width of 3.6, `H` 2 and `outer` 0.4, a left bracket starts at 0.4, a right one at 1.2
    // and a separator at 0.8.
    const start = loc === LOCATION_RIGHT ? size.width - H - outer : loc === LOCATION_SEP ? (size.width - H) / 2 : outer;
    // Swapping the two axes stands the sign upright.
    return [across.map((at) => at + start), along.map((at) => at + inset)];
  }
}
