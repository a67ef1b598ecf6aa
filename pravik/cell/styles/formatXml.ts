/*
 * Fills fonts, fills, borders, number formats and alignments from XML while the parser walks
 * through it. Functions for elements with content return a context whose `onStartNode` takes each
 * child and answers with the context for that child's content, or null. The contexts write
 * straight into the object they were given, so it is complete only once the parser has passed the
 * element. Number formats and alignments stand in attributes alone and are read at once. Words
 * become codes through `enumerations.ts`, and an unknown word mostly leaves the earlier value in
 * place.
 */
import { EFontScheme } from '../../common/base/codes/cellFormatting.ts';
import {
  vertalign_Baseline,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../common/base/codes/textFormatting.ts';
import type { AttributeGetter, EntityDecoder } from '../../common/xml/EasySAXParser.ts';
import type { ParseContext } from '../../common/xml/SaxParserBase.ts';
import type { Align } from './Align.ts';
import { type Border, BorderProp } from './Border.ts';
import { type Color, g_oColorManager, RgbColor } from './colors.ts';
import {
  FromXml_ST_BorderStyle,
  FromXml_ST_GradientType,
  FromXml_ST_HorizontalAlignment,
  FromXml_ST_PatternType,
  FromXml_ST_UnderlineValues,
  FromXml_ST_VerticalAlignment,
} from './enumerations.ts';
import { type Fill, GradientFill, GradientStop, PatternFill } from './Fill.ts';
import type { Font } from './Font.ts';
import type { Num } from './Num.ts';
import { Num as NumFormat } from './Num.ts';

// Reads formats from the elements that files of spreadsheets have for them. Each function gives what reads the content of an
// element.

type Values = Readonly<Record<string, string | undefined>>;

/** The attributes by name. */
function valuesOf(attributes: AttributeGetter): Values {
  const values = attributes();
  // Whatever is not an object becomes an empty one, so callers can destructure without a test.
  return typeof values === 'object' && values !== null ? (values as Values) : {};
}

const numberOf = (text: string | undefined): number | undefined => {
  // Missing text is parsed as an empty one and gives NaN, hence undefined. A real 0 is kept, which
  // is why callers use `??`.
  const value = Number.parseFloat(text ?? '');
  return Number.isFinite(value) ? value : undefined;
};
/**
 * A missing attribute counts as true, since an element such as b without a val switches the
 * property on.
 */
const isTrue = (text: string | undefined): boolean => text !== '0' && text !== 'false' && text !== 'off';

/** A colour from the attributes of its element; null for the automatic one. */
export function getColorFromXml(attributes: AttributeGetter): Color | null {
  const { theme, tint, rgb } = valuesOf(attributes);
  const place = numberOf(theme);
  // A theme place wins over rgb. Place 0 is valid, so the test is against undefined and not for
  // truth.
  if (place !== undefined) return g_oColorManager.getThemeColor(place, numberOf(tint) ?? null);
  // The mask drops the alpha byte in front: 'FF4F81BD' becomes 0x4f81bd.
  return rgb ? new RgbColor(Number.parseInt(rgb, 16) & 0xff_ffff) : null;
}

const schemes: Readonly<Record<string, number | undefined>> = {
  none: EFontScheme.fontschemeNone,
  major: EFontScheme.fontschemeMajor,
  minor: EFontScheme.fontschemeMinor,
};
const verticalAligns: Readonly<Record<string, number | undefined>> = {
  baseline: vertalign_Baseline,
  superscript: vertalign_SuperScript,
  subscript: vertalign_SubScript,
};

export function fontContext(font: Font): ParseContext {
  const context: ParseContext = {
    onStartNode(name, attributes, decode) {
      const { val } = valuesOf(attributes);
      const text = val === undefined ? '' : decode(val);
      // For size, scheme, underline and vertical alignment a value that cannot be read keeps what
      // the font had. An underline without val is a single one.
      if (name === 'b') font.b = isTrue(val);
      else if (name === 'i') font.i = isTrue(val);
      else if (name === 'strike') font.s = isTrue(val);
      else if (name === 'sz') font.fs = numberOf(val) ?? font.fs;
      else if (name === 'name') font.fn = text;
      else if (name === 'color') font.c = getColorFromXml(attributes);
      else if (name === 'scheme') font.scheme = schemes[text] ?? font.scheme;
      else if (name === 'u') font.u = FromXml_ST_UnderlineValues(val === undefined ? 'single' : text) ?? font.u;
      else if (name === 'vertAlign') font.va = verticalAligns[text] ?? font.va;
      else return null;
      // The properties sit in attributes, so the same context can serve for the content of a known
      // element.
      return context;
    },
  };
  return context;
}

function patternContext(fill: PatternFill, attributes: AttributeGetter): ParseContext {
  const type = FromXml_ST_PatternType(valuesOf(attributes)['patternType'] ?? '');
  // -1 stands for a missing or unknown word and must not reach the fill.
  if (type >= 0) fill.patternType = type;
  return {
    onStartNode(name, color) {
      if (name === 'fgColor') fill.fgColor = getColorFromXml(color);
      else if (name === 'bgColor') fill.bgColor = getColorFromXml(color);
      return null;
    },
  };
}

function gradientContext(fill: GradientFill, attributes: AttributeGetter): ParseContext {
  const values = valuesOf(attributes);
  const type = FromXml_ST_GradientType(values['type'] ?? '');
  if (type >= 0) fill.type = type;
  // A missing attribute gives null, so it stays distinct from a stated 0.
  for (const name of ['degree', 'left', 'right', 'top', 'bottom'] as const) fill[name] = numberOf(values[name]) ?? null;
  return {
    onStartNode(name, stopAttributes) {
      if (name !== 'stop') return null;
      const stop = new GradientStop();
      stop.position = numberOf(valuesOf(stopAttributes)['position']) ?? null;
      // Stops keep the order of the file. The stop joins the list before its colour is known; the
      // context below sets the colour on the same object when the child element arrives.
      fill.stop.push(stop);
      return {
        // The name of the child is not looked at: the attributes of whatever element comes are
        // read as the colour.
        onStartNode(_color, color) {
          stop.color = getColorFromXml(color);
          return null;
        },
      };
    },
  };
}

export const fillContext = (fill: Fill): ParseContext => ({
  onStartNode(name, attributes) {
    if (name === 'patternFill') {
      // The new part is attached before its content is read, so nothing is left to do when the
      // element ends.
      fill.patternFill = new PatternFill();
      return patternContext(fill.patternFill, attributes);
    }
    if (name !== 'gradientFill') return null;
    fill.gradientFill = new GradientFill();
    return gradientContext(fill.gradientFill, attributes);
  },
});

/**
 * 'start' and 'left' fill the same slot, as do 'end' and 'right', so the later of two such
 * elements replaces the earlier.
 */
const sides: Readonly<Record<string, 'l' | 'r' | 't' | 'b' | 'd' | 'ih' | 'iv' | undefined>> = {
  start: 'l',
  left: 'l',
  end: 'r',
  right: 'r',
  top: 't',
  bottom: 'b',
  diagonal: 'd',
  vertical: 'iv',
  horizontal: 'ih',
};

/** The element itself says which diagonals are drawn. */
export function borderContext(border: Border, attributes: AttributeGetter): ParseContext {
  const { diagonalDown, diagonalUp } = valuesOf(attributes);
  // A missing attribute must be caught here, because `isTrue` would take it for true and draw the
  // diagonal.
  if (diagonalDown !== undefined) border.dd = isTrue(diagonalDown);
  if (diagonalUp !== undefined) border.du = isTrue(diagonalUp);
  return {
    onStartNode(name, sideAttributes) {
      const slot = sides[name];
      if (!slot) return null;
      const side = new BorderProp();
      // The side is put in place even if it has no style or colour, and so replaces the one the
      // border had.
      border[slot] = side;
      const style = FromXml_ST_BorderStyle(valuesOf(sideAttributes)['style'] ?? '');
      if (style >= 0) side.setStyle(style);
      return {
        onStartNode(_color, color) {
          side.c = getColorFromXml(color);
          return null;
        },
      };
    },
  };
}

export function readNumAttributes(attributes: AttributeGetter, decode: EntityDecoder): Num {
  const { numFmtId, formatCode } = valuesOf(attributes);
  // The format code is decoded because characters such as quotes may be escaped in an attribute.
  // Number 0 stays 0, and only a missing or unreadable one becomes null.
  return new NumFormat({ f: formatCode === undefined ? null : decode(formatCode), id: numberOf(numFmtId) ?? null });
}

export function readAlignAttributes(align: Align, attributes: AttributeGetter): void {
  const values = valuesOf(attributes);
  const hor = FromXml_ST_HorizontalAlignment(values['horizontal'] ?? '');
  // 'general', like an unknown or missing word, arrives as -1 and leaves the alignment unchanged.
  if (hor !== null && hor >= 0) align.hor = hor;
  const ver = FromXml_ST_VerticalAlignment(values['vertical'] ?? '');
  if (ver >= 0) align.ver = ver;
  // An attribute that is missing or not a number keeps the present value, while a stated 0
  // replaces it.
  align.angle = numberOf(values['textRotation']) ?? align.angle;
  align.indent = numberOf(values['indent']) ?? align.indent;
  align.RelativeIndent = numberOf(values['relativeIndent']) ?? align.RelativeIndent;
  align.readingOrder = numberOf(values['readingOrder']) ?? align.readingOrder;
  // Only attributes that are present count, since `isTrue` answers true for undefined and would
  // wrap every cell.
  if (values['wrapText'] !== undefined) align.wrap = isTrue(values['wrapText']);
  if (values['shrinkToFit'] !== undefined) align.shrink = isTrue(values['shrinkToFit']);
}
