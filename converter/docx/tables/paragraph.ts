/*
 * Describes the formatting of paragraphs, from style and spacing to tabs, frames and numbering,
 * and exports the word lists for anchors, alignments, line rules, directions and tab leaders for
 * use elsewhere. The plain formatting is one shared array that is used twice: in the full
 * paragraph properties, and in the list for the formatting before a tracked change. Only the full
 * list adds the paragraph mark, the section and the change itself, so a recorded earlier state
 * cannot hold another change.
 */
import { c_oSerRevision } from '#pravik/common/base/codes/binary/documentBinary.ts';
import {
  c_oSerFramePrType as F,
  FileAlignment,
  FontAlignment,
  c_oSerProp_pPrType as T,
  TightWrapLines,
} from '#pravik/common/base/codes/binary/documentProperties.ts';
import {
  align_Center,
  align_Distributed,
  align_Justify,
  align_Left,
  align_Right,
  c_oKweDropCap,
  c_oKweHAnchor,
  c_oKweTabLeader,
  c_oKweXAlign,
  c_oKweYAlign,
  linerule_AtLeast,
  linerule_Auto,
  linerule_Exact,
  tab_Bar,
  tab_Center,
  tab_Clear,
  tab_Decimal,
  tab_Left,
  tab_Right,
  textdirection_BTLR,
  textdirection_LRTB,
  textdirection_LRTBV,
  textdirection_TBLRV,
  textdirection_TBRL,
  textdirection_TBRLV,
  wrap_Around,
  wrap_Auto,
  wrap_None,
  wrap_NotBeside,
  wrap_Through,
  wrap_Tight,
} from '#pravik/common/base/codes/textFormatting.ts';
import { items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, keptPlaces, List, value } from '../../binary/List.ts';
import { byte, choice, long, onOff, text, twips } from '../../xml/scalars.ts';
import { aroundIt } from './around.ts';
import { borders, shading } from './colors.ts';
import { revision } from './revisions.ts';
import { sectionProperties } from './section.ts';
import { paragraphMarkProperties } from './text.ts';

// Anchors and alignments are numbered alike for frames, tables and drawings.

export const anchors = choice({ text: c_oKweHAnchor.Text, margin: c_oKweHAnchor.Margin, page: c_oKweHAnchor.Page });
/**
 * There is no inline here: only the vertical alignments have that word.
 */
export const xAligns = choice({
  left: c_oKweXAlign.Left,
  center: c_oKweXAlign.Center,
  right: c_oKweXAlign.Right,
  inside: c_oKweXAlign.Inside,
  outside: c_oKweXAlign.Outside,
});
export const yAligns = choice({
  inline: c_oKweYAlign.Inline,
  top: c_oKweYAlign.Top,
  center: c_oKweYAlign.Center,
  bottom: c_oKweYAlign.Bottom,
  inside: c_oKweYAlign.Inside,
  outside: c_oKweYAlign.Outside,
});
/**
 * Used for the height of frames as well as for the spacing of lines.
 */
export const lineRules = choice({ auto: linerule_Auto, exact: linerule_Exact, atLeast: linerule_AtLeast });

/**
 * Each direction has two words for one code: lrTb and tb both give textdirection_LRTB. A new
 * direction needs both.
 */
export const textDirections = choice({
  lrTb: textdirection_LRTB,
  tbRl: textdirection_TBRL,
  btLr: textdirection_BTLR,
  lrTbV: textdirection_LRTBV,
  tbRlV: textdirection_TBRLV,
  tbLrV: textdirection_TBLRV,
  // The strict form of the standard has names of its own.
  tb: textdirection_LRTB,
  rl: textdirection_TBRL,
  lr: textdirection_BTLR,
  tbV: textdirection_LRTBV,
  rlV: textdirection_TBRLV,
  lrV: textdirection_TBLRV,
});

/**
 * FileAlignment is spread last, so if it has a word that also stands above, its code wins.
 */
export const alignments = choice({
  left: align_Left,
  center: align_Center,
  right: align_Right,
  both: align_Justify,
  distribute: align_Distributed,
  ...FileAlignment,
});

/**
 * Sizes, distances and positions are in twips, but w:lines is a plain count: the lines of text
 * that a drop cap takes up. A position can be given as a number in w:x or as a word in w:xAlign,
 * and likewise for the vertical; these are separate items, and nothing here makes one exclude the
 * other.
 */
const frame = new List(properties, [
  attribute(
    'w:dropCap',
    F.DropCap,
    choice({ none: c_oKweDropCap.None, drop: c_oKweDropCap.Drop, margin: c_oKweDropCap.Margin }),
  ),
  attribute('w:lines', F.Lines, long),
  attribute('w:w', F.W, twips),
  attribute('w:h', F.H, twips),
  attribute('w:hRule', F.HRule, lineRules),
  attribute('w:hSpace', F.HSpace, twips),
  attribute('w:vSpace', F.VSpace, twips),
  attribute(
    'w:wrap',
    F.Wrap,
    choice({
      around: wrap_Around,
      auto: wrap_Auto,
      none: wrap_None,
      notBeside: wrap_NotBeside,
      through: wrap_Through,
      tight: wrap_Tight,
    }),
  ),
  attribute('w:hAnchor', F.HAnchor, anchors),
  attribute('w:vAnchor', F.VAnchor, anchors),
  attribute('w:x', F.X, twips),
  attribute('w:xAlign', F.XAlign, xAligns),
  attribute('w:y', F.Y, twips),
  attribute('w:yAlign', F.YAlign, yAligns),
  attribute('w:anchorLock', F.AnchorLock, onOff),
]);

/** The last two are kinds of files alone: the editor takes them for the right and the left one. */
const tabKinds = choice({
  left: tab_Left,
  center: tab_Center,
  right: tab_Right,
  decimal: tab_Decimal,
  bar: tab_Bar,
  clear: tab_Clear,
  start: tab_Left,
  end: 4,
  num: 6,
});
export const tabLeaders = choice({
  none: c_oKweTabLeader.None,
  dot: c_oKweTabLeader.Dot,
  hyphen: c_oKweTabLeader.Hyphen,
  underscore: c_oKweTabLeader.Underscore,
  heavy: c_oKweTabLeader.Heavy,
  middleDot: c_oKweTabLeader.MiddleDot,
});
/**
 * The position is in twips, so a stop at 720 stands half an inch in.
 */
const tabStop = new List(properties, [
  attribute('w:val', T.Tab_Item_Val, tabKinds),
  attribute('w:leader', T.Tab_Item_Leader, tabLeaders),
  attribute('w:pos', T.Tab_Item_PosTwips, twips),
]);
const tabStops = new List(items, [group('w:tab', T.Tab_Item, tabStop)], true);

/**
 * Each side has three separate items: a length in twips, an amount in lines, and a flag for
 * automatic spacing. What w:line means depends on w:lineRule: with auto, 240 is one line and 360
 * one and a half, while with the other rules it is a length.
 */
const spacing = new List(properties, [
  attribute('w:before', T.Spacing_BeforeTwips, twips),
  attribute('w:beforeLines', T.Spacing_BeforeLines, long),
  attribute('w:beforeAutospacing', T.Spacing_BeforeAuto, onOff),
  attribute('w:after', T.Spacing_AfterTwips, twips),
  attribute('w:afterLines', T.Spacing_AfterLines, long),
  attribute('w:afterAutospacing', T.Spacing_AfterAuto, onOff),
  attribute('w:line', T.Spacing_LineTwips, twips),
  attribute('w:lineRule', T.Spacing_LineRule, lineRules),
]);

/** A hanging first line is one that is indented the other way. */
const firstLine = (name: string, hanging: string, item: number, scalar: typeof twips): Field => ({
  items: [item],
  // Both attributes share one signed item. A w:firstLine of 720 is written as 720, a w:hanging of
  // 360 as -360.
  encode({ memory }, framing, from) {
    // The hanging attribute wins when both are there, even if it is empty, because only a missing
    // one falls through to the other name.
    const back = from.get(hanging);
    const length = scalar.encode(back ?? from.get(name) ?? '');
    // Nothing is written when the scalar yields no number, so a missing indent does not turn into
    // an indent of 0.
    if (length !== undefined) framing.long(memory, item, back === undefined ? length : -length);
  },
  // Reads the signed number and lets its sign choose the attribute, so only one of the two is ever
  // set.
  decode({ stream }, _item, _length, into) {
    const length = stream.GetLong();
    // A stored -360 becomes a hanging indent of 360. Zero has no sign and comes back under the
    // plain name.
    into.set(length < 0 ? hanging : name, Math.abs(length));
  },
});

/**
 * The names in pairs are two spellings of one setting and share an item: left and right in the
 * older form, start and end in the strict one. Indents counted in characters have items of their
 * own beside those in twips, and the first line follows the same sign rule in both units.
 */
const indent = new List(properties, [
  attribute(['w:left', 'w:start'], T.Ind_LeftTwips, twips),
  attribute(['w:leftChars', 'w:startChars'], T.Ind_LeftChars, long),
  attribute(['w:right', 'w:end'], T.Ind_RightTwips, twips),
  attribute(['w:rightChars', 'w:endChars'], T.Ind_RightChars, long),
  firstLine('w:firstLine', 'w:hanging', T.Ind_FirstLineTwips, twips),
  firstLine('w:firstLineChars', 'w:hangingChars', T.Ind_FirstLineChars, long),
]);

/**
 * Here w:numId refers to a w:num of the numbering table, and w:ilvl picks the level in it, counted
 * from 0.
 */
const numbering = new List(properties, [
  value('w:ilvl', T.NumPr_lvl, long),
  value('w:numId', T.NumPr_id, long),
  ...keptPlaces('w:numberingChange', 'w:ins'),
]);

/** The formatting of paragraphs, in the order that files want. */
const formatting: readonly Field[] = [
  value('w:pStyle', T.PStyle, text),
  value('w:keepNext', T.KeepNext, onOff),
  value('w:keepLines', T.KeepLines, onOff),
  value('w:pageBreakBefore', T.PageBreakBefore, onOff),
  group('w:framePr', T.FramePr, frame),
  value('w:widowControl', T.WidowControl, onOff),
  group('w:numPr', T.NumPr, numbering),
  value('w:suppressLineNumbers', T.SuppressLineNumbers, onOff),
  group('w:pBdr', T.pBdr, borders('top', 'left', 'bottom', 'right', 'between', 'bar')),
  group('w:shd', T.Shd, shading),
  group('w:tabs', T.Tab, tabStops),
  value('w:suppressAutoHyphens', T.SuppressAutoHyphens, onOff),
  value('w:kinsoku', T.Kinsoku, onOff),
  value('w:wordWrap', T.WordWrap, onOff),
  value('w:overflowPunct', T.OverflowPunct, onOff),
  value('w:topLinePunct', T.TopLinePunct, onOff),
  value('w:autoSpaceDE', T.AutoSpaceDE, onOff),
  value('w:autoSpaceDN', T.AutoSpaceDN, onOff),
  value('w:bidi', T.Bidi, onOff),
  value('w:adjustRightInd', T.AdjustRightInd, onOff),
  value('w:snapToGrid', T.SnapToGrid, onOff),
  group('w:spacing', T.Spacing, spacing),
  group('w:ind', T.Ind, indent),
  value('w:contextualSpacing', T.ContextualSpacing, onOff),
  value('w:mirrorIndents', T.MirrorIndents, onOff),
  value('w:suppressOverlap', T.SuppressOverlap, onOff),
  value('w:jc', T.Jc, alignments),
  value('w:textDirection', T.TextDirection, textDirections),
  value('w:textAlignment', T.TextAlignment, choice(FontAlignment)),
  value('w:textboxTightWrap', T.TextboxTightWrap, choice(TightWrapLines)),
  value('w:outlineLvl', T.OutlineLvl, byte),
  value('w:divId', T.DivId, long),
  value('w:cnfStyle', T.CnfStyle, text),
];

/**
 * The formatting as it was before a tracked change. It is built from the same array as the full
 * list, so a setting added there is covered in both.
 */
const before = new List(properties, formatting);

/**
 * The mark, the section and the change come after the plain formatting, as the schema wants them.
 * Settings that a tracked change should record belong in the shared array; an entry added here
 * directly would be missing from the earlier state.
 */
export const paragraphProperties = new List(properties, [
  ...formatting,
  aroundIt(T.Around),
  group('w:rPr', T.pPr_rPr, paragraphMarkProperties),
  group('w:sectPr', T.SectPr, sectionProperties),
  group('w:pPrChange', T.pPrChange, revision(group('w:pPr', c_oSerRevision.pPr, before))),
]);
