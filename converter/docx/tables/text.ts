/*
 * Translates the formatting of runs and of paragraph marks between w:rPr elements and the
 * properties of the binary. One array of fields describes the formatting itself, and four lists
 * are built on it: for a run and for a paragraph mark, each with a second list for the state
 * before a tracked change. The exported lists refer to those earlier states through w:rPrChange,
 * so a field added to the shared array takes effect in all four.
 */
import { c_oSerRevision } from '#pravik/common/base/codes/binary/documentBinary.ts';
import {
  CombineBrackets,
  c_oSerEastAsianLayout,
  EmphasisMark,
  NumeralForm,
  NumeralSpacing,
  c_oSerProp_rPrType as T,
  TextAnimation,
  UnderlineKind,
} from '#pravik/common/base/codes/binary/documentProperties.ts';
import {
  fonthint_CS,
  fonthint_Default,
  fonthint_EastAsia,
  vertalign_Baseline,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '#pravik/common/base/codes/textFormatting.ts';
import { properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, inline, List, value } from '../../binary/List.ts';
import { textEffects } from '../../drawingml/textEffects.ts';
import { choice, halfPoints, long, onOff, text, twips } from '../../xml/scalars.ts';
import { aroundIt } from './around.ts';
import { border, color, ground, highlight } from './colors.ts';
import { plainRevision, revision } from './revisions.ts';

/**
 * As a group this element gets an item of its own with its own codes. Elements given as `inline`,
 * such as w:rFonts and w:lang, instead spread their attributes over codes of the run's properties,
 * next to bold or italic.
 */
const eastAsianLayout = new List(properties, [
  attribute('w:id', c_oSerEastAsianLayout.Id, long),
  attribute('w:combine', c_oSerEastAsianLayout.Combine, onOff),
  attribute('w:combineBrackets', c_oSerEastAsianLayout.CombineBrackets, choice(CombineBrackets)),
  attribute('w:vert', c_oSerEastAsianLayout.Vert, onOff),
  attribute('w:vertCompress', c_oSerEastAsianLayout.VertCompress, onOff),
]);

/**
 * The keys are the words of the w:hint attribute exactly as files spell them, so they must not be
 * renamed.
 */
const hints = { default: fonthint_Default, eastAsia: fonthint_EastAsia, cs: fonthint_CS };
/**
 * Keys are the words of w:vertAlign, values the codes of the editor. A run has one of the three,
 * which is why they share a single property.
 */
const scripts = {
  baseline: vertalign_Baseline,
  superscript: vertalign_SuperScript,
  subscript: vertalign_SubScript,
};
/**
 * In w:color the color stands in w:val. In w:u that attribute already holds the kind of line, so
 * the color of an underline is declared without these names.
 */
const colorNames = { value: 'w:val', theme: 'w:themeColor', tint: 'w:themeTint', shade: 'w:themeShade' };

/** The formatting of text, in the order that files want. */
const formatting: readonly Field[] = [
  value('w:rStyle', T.RStyle, text),
  inline('w:rFonts', [
    attribute('w:hint', T.FontHint, choice(hints)),
    attribute('w:ascii', T.FontAscii, text),
    attribute('w:hAnsi', T.FontHAnsi, text),
    attribute('w:eastAsia', T.FontAE, text),
    attribute('w:cs', T.FontCS, text),
    attribute('w:asciiTheme', T.FontAsciiTheme, text),
    attribute('w:hAnsiTheme', T.FontHAnsiTheme, text),
    attribute('w:eastAsiaTheme', T.FontAETheme, text),
    attribute('w:cstheme', T.FontCSTheme, text),
  ]),
  value('w:b', T.Bold, onOff),
  value('w:bCs', T.BoldCs, onOff),
  value('w:i', T.Italic, onOff),
  value('w:iCs', T.ItalicCs, onOff),
  value('w:caps', T.Caps, onOff),
  value('w:smallCaps', T.SmallCaps, onOff),
  value('w:strike', T.Strikeout, onOff),
  value('w:dstrike', T.DoubleStrikeout, onOff),
  value('w:outline', T.Outline, onOff),
  value('w:shadow', T.Shadow, onOff),
  value('w:emboss', T.Emboss, onOff),
  value('w:imprint', T.Imprint, onOff),
  value('w:noProof', T.NoProof, onOff),
  value('w:snapToGrid', T.SnapToGrid, onOff),
  value('w:vanish', T.Vanish, onOff),
  value('w:webHidden', T.WebHidden, onOff),
  inline('w:color', [color(T.Color, T.ColorTheme, colorNames)]),
  value('w:spacing', T.SpacingTwips, twips),
  value('w:w', T.WidthPercent, long),
  value('w:kern', T.KernHps, halfPoints),
  value('w:position', T.PositionHps, halfPoints),
  value('w:sz', T.FontSize, halfPoints),
  value('w:szCs', T.FontSizeCs, halfPoints),
  highlight(T.HighLight, T.HighLightNone),
  inline('w:u', [
    attribute('w:val', T.Underline, choice(UnderlineKind)),
    color(T.UnderlineColor, T.UnderlineColorTheme),
  ]),
  value('w:effect', T.Effect, choice(TextAnimation)),
  group('w:bdr', T.Border, border),
  ground(T.Shd, T.HighLight),
  inline('w:fitText', [attribute('w:val', T.FitText, twips), attribute('w:id', T.FitTextId, long)]),
  value('w:vertAlign', T.VertAlign, choice(scripts)),
  value('w:rtl', T.RTL, onOff),
  value('w:cs', T.CS, onOff),
  value('w:em', T.Emphasis, choice(EmphasisMark)),
  inline('w:lang', [
    attribute('w:val', T.Lang, text),
    attribute('w:eastAsia', T.LangEA, text),
    attribute('w:bidi', T.LangBidi, text),
  ]),
  group('w:eastAsianLayout', T.EastAsianLayout, eastAsianLayout),
  value('w:specVanish', T.SpecVanish, onOff),
  value('w:oMath', T.OMath, onOff),
  ...textEffects,
  value('w14:numForm', T.NumForm, choice(NumeralForm), 'w14:val'),
  value('w14:numSpacing', T.NumSpacing, choice(NumeralSpacing), 'w14:val'),
  value('w14:cntxtAlts', T.CntxtAlts, onOff, 'w14:val'),
];

/**
 * Holds the formatting a run had before a tracked change. It leaves out w:rPrChange, since a
 * former state records no change of its own, and so the nesting stops after one level.
 */
const before = new List(properties, formatting);

/** Formatting of a run. */
export const textProperties = new List(properties, [
  ...formatting,
  aroundIt(T.Around),
  group('w:rPrChange', T.rPrChange, revision(group('w:rPr', c_oSerRevision.rPr, before))),
]);

/**
 * Insertion, deletion and moving of the paragraph mark itself. They are spread ahead of the
 * formatting because the schema wants them first in the w:rPr of a paragraph mark. The list for
 * runs does not have them.
 */
const marks: readonly Field[] = [
  group('w:ins', T.Ins, plainRevision),
  group('w:del', T.Del, plainRevision),
  group('w:moveFrom', T.MoveFrom, plainRevision),
  group('w:moveTo', T.MoveTo, plainRevision),
];
/**
 * Unlike the earlier state of a run, that of a paragraph mark keeps the tracking marks, because
 * the former w:rPr may hold them too. Using `before` here would leave them without a field.
 */
const markBefore = new List(properties, [...marks, ...formatting]);

/** Formatting of the mark that ends a paragraph, which can be tracked by itself. */
export const paragraphMarkProperties = new List(properties, [
  ...marks,
  ...formatting,
  group('w:rPrChange', T.rPrChange, revision(group('w:rPr', c_oSerRevision.rPr, markBefore))),
]);
