/*
 * Carries the formatting of a paragraph between a CParaPr and the properties of the binary file,
 * as lists of fields that each know their items. Indents, spacing, tab stops and frames have
 * smaller lists of their own, which hang in the one list of the paragraph. That list serves twice:
 * for the formatting as it is, and for the formatting before a tracked change. Line spacing, tabs
 * and list numbers need more than one plain value, so they read and write by hand. Reading leaves
 * list numbers in the shared result, and writing notes the levels in use in the shared params.
 */
import { c_oSerRevision } from '../../common/base/codes/binary/documentBinary.ts';
import { c_oSerFramePrType as F, c_oSerProp_pPrType as T } from '../../common/base/codes/binary/documentProperties.ts';
import { linerule_Auto, tab_Center, tab_Clear, tab_Left, tab_Right } from '../../common/base/codes/textFormatting.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import { g_dKoef_mm_to_twips, g_dKoef_twips_to_mm } from '../../common/base/units.ts';
import { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import { CFramePr } from '../../common/formatting/paragraph/CFramePr.ts';
import type { CParaInd } from '../../common/formatting/paragraph/CParaInd.ts';
import type { CParaBorders, CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CParaTab, CParaTabs } from '../../common/formatting/paragraph/CParaTabs.ts';
import { countOfLetters } from '../../common/formatting/paragraph/countedLengths.ts';
import { isBesideNumber, itemBesideNumber, NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { ParaSpacing } from '../../common/formatting/paragraph/ParaSpacing.ts';
import { alignment } from './alignmentItem.ts';
import { borders, shadingItems } from './colorItems.ts';
import { byte, double, flag, type ItemField, ItemList, inner, long, part, readOnly, twips } from './ItemList.ts';
import { formattingBefore } from './reviewItems.ts';
import { styleName } from './textItems.ts';

/** Under the automatic rule a line counts in parts of a single one. */
const partsOfLine = 240;

/** An indent in characters, which counts before the length beside it: it goes back for as long as that stays the same. */
const inCharacters = (item: number, name: 'Left' | 'Right' | 'FirstLine'): ItemField<CParaInd> => ({
  items: [item],
  // The count of characters does not become a field. It is kept as bytes together with the length
  // that stands in the field at this moment, or 0 if there is none yet.
  read({ stream }, into) {
    keepItem(into, item, countOfLetters(stream.GetLong(), into[name] ?? 0));
  },
  write({ memory }, framing, from) {
    const known = keptOf(from).find((kept) => kept.item === item);
    if (!known) return;
    // The first four bytes hold the count and the next eight the length it was read with. If the
    // indent has since been given another length, the count is left out, because it would win over
    // the new one. The view starts at the beginning of the buffer, so the kept bytes have to start
    // there too.
    const bytes = new DataView(known.bytes.buffer);
    if (bytes.getFloat64(4, true) === (from[name] ?? 0)) framing.long(memory, item, bytes.getInt32(0, true));
  },
});

const indent = new ItemList<CParaInd>(properties, [
  twips<CParaInd>(T.Ind_LeftTwips, 'Left'),
  twips<CParaInd>(T.Ind_RightTwips, 'Right'),
  twips<CParaInd>(T.Ind_FirstLineTwips, 'FirstLine'),
  inCharacters(T.Ind_LeftChars, 'Left'),
  inCharacters(T.Ind_RightChars, 'Right'),
  inCharacters(T.Ind_FirstLineChars, 'FirstLine'),
  // Older files have millimetres.
  readOnly(double<CParaInd>(T.Ind_Left, 'Left')),
  readOnly(double<CParaInd>(T.Ind_Right, 'Right')),
  readOnly(double<CParaInd>(T.Ind_FirstLine, 'FirstLine')),
]);

/**
 * Before and After can come in twips or as a double, and both end in the same field. The two items
 * of the line are named as handled elsewhere, since lineSpacing takes care of them.
 */
const spacing = new ItemList<ParaSpacing>(
  properties,
  [
    byte<ParaSpacing>(T.Spacing_LineRule, 'LineRule'),
    twips<ParaSpacing>(T.Spacing_BeforeTwips, 'Before'),
    twips<ParaSpacing>(T.Spacing_AfterTwips, 'After'),
    flag<ParaSpacing>(T.Spacing_BeforeAuto, 'BeforeAutoSpacing'),
    flag<ParaSpacing>(T.Spacing_AfterAuto, 'AfterAutoSpacing'),
    long<ParaSpacing>(T.Spacing_BeforeLines, 'BeforeLines'),
    long<ParaSpacing>(T.Spacing_AfterLines, 'AfterLines'),
    readOnly(double<ParaSpacing>(T.Spacing_Before, 'Before')),
    readOnly(double<ParaSpacing>(T.Spacing_After, 'After')),
  ],
  { elsewhere: [T.Spacing_Line, T.Spacing_LineTwips] },
);

/** What the height of a line means hangs on the rule, which may stand behind it. */
const lineSpacing: ItemField<CParaPr> = {
  items: [T.Spacing],
  read(input, { Spacing }, _item, length) {
    const { stream } = input;
    const start = stream.cur;
    spacing.read(input, length, Spacing);
    // The same bytes are gone through twice: the first pass finds the rule, the second the line
    // that depends on it. In a single pass, a line that stands before its rule would be taken for
    // an automatic one.
    stream.Seek2(start);
    properties.read(stream, length, (item) => {
      if (item === T.Spacing_Line) Spacing.Line = stream.GetDoubleLE();
      if (item !== T.Spacing_LineTwips) return;
      const line = stream.GetLong();
      // A value of 360 is 360 / 240 = 1.5 lines under the automatic rule, but 6.35 mm under
      // another one. A missing rule counts as automatic and is then set, so that Line does not
      // stay without its meaning.
      const isAuto = (Spacing.LineRule ?? linerule_Auto) === linerule_Auto;
      Spacing.Line = isAuto ? line / partsOfLine : line * g_dKoef_twips_to_mm;
      Spacing.LineRule ??= linerule_Auto;
    });
  },
  write(out, framing, { Spacing }) {
    const { memory } = out;
    const start = memory.pos;
    const mark = framing.open(memory, T.Spacing);
    spacing.write(out, Spacing);
    const { Line, LineRule = linerule_Auto } = Spacing;
    if (Line !== undefined && Line !== null) {
      // This is the reverse of reading, with the same default for a missing rule: 1.5 lines and
      // 6.35 mm both give 360, and the rule written beside it tells them apart.
      const factor = LineRule === linerule_Auto ? partsOfLine : g_dKoef_mm_to_twips;
      properties.long(memory, T.Spacing_LineTwips, Math.round(Line * factor));
    }
    // If nothing was written behind the opening, the position goes back to before it, so that
    // empty spacing leaves no item at all.
    if (memory.pos === mark) memory.pos = start;
    else closeItem(memory, mark);
  },
};

/** The kinds of tab stops in older files. */
const olderKinds: Readonly<Record<number, number>> = { 1: tab_Right, 2: tab_Center, 3: tab_Clear };
/**
 * This list is used for reading stops; tabs writes them by hand.
 */
const tabStop = new ItemList<CParaTab>(properties, [
  byte<CParaTab>(T.Tab_Item_Val, 'Value'),
  twips<CParaTab>(T.Tab_Item_PosTwips, 'Pos'),
  byte<CParaTab>(T.Tab_Item_Leader, 'Leader'),
  readOnly(double<CParaTab>(T.Tab_Item_Pos, 'Pos')),
  {
    items: [T.Tab_Item_Val_deprecated],
    // A number that is not among the older kinds, such as 0, becomes a left tab.
    read: ({ stream }, into) => {
      into.Value = olderKinds[stream.GetUChar()] ?? tab_Left;
    },
    write() {},
  },
]);
/** Two kinds of files alone. */
const otherKinds: Readonly<Record<number, number>> = { 4: tab_Right, 6: tab_Left };

const tabs: ItemField<CParaPr> = {
  items: [T.Tab],
  read(input, into, _item, length) {
    // The list is made before any stop is read, so an item without stops still gives an empty list
    // rather than none.
    into.Tabs = new CParaTabs();
    const { Tabs } = into;
    items.read(input.stream, length, (item, size) => {
      if (item !== T.Tab_Item) return;
      const tab = tabStop.read(input, size, new CParaTab());
      if (!tab.IsValid()) return;
      // The kind is mapped after the check for validity: 4 becomes a right tab and 6 a left one,
      // while others stay as they are.
      tab.Value = otherKinds[tab.Value!] ?? tab.Value;
      Tabs.Add(tab);
    });
  },
  write(out, framing, { Tabs }) {
    if (!Tabs?.Tabs.length) return;
    const mark = framing.open(out.memory, T.Tab);
    // A stop is written with its three values even where it lacks some: kind left, position 0,
    // leader 0.
    for (const { Value, Pos = 0, Leader = 0 } of Tabs.Tabs) {
      const stop = items.open(out.memory, T.Tab_Item);
      properties.byte(out.memory, T.Tab_Item_Val, Value ?? tab_Left);
      properties.long(out.memory, T.Tab_Item_PosTwips, Math.round(Pos * g_dKoef_mm_to_twips));
      properties.byte(out.memory, T.Tab_Item_Leader, Leader);
      closeItem(out.memory, stop);
    }
    closeItem(out.memory, mark);
  },
};

const frame = new ItemList<CFramePr>(properties, [
  byte<CFramePr>(F.DropCap, 'DropCap'),
  long<CFramePr>(F.Lines, 'Lines'),
  twips<CFramePr>(F.W, 'W'),
  twips<CFramePr>(F.H, 'H'),
  byte<CFramePr>(F.HRule, 'HRule'),
  twips<CFramePr>(F.HSpace, 'HSpace'),
  twips<CFramePr>(F.VSpace, 'VSpace'),
  byte<CFramePr>(F.Wrap, 'Wrap'),
  byte<CFramePr>(F.HAnchor, 'HAnchor'),
  byte<CFramePr>(F.VAnchor, 'VAnchor'),
  twips<CFramePr>(F.X, 'X'),
  byte<CFramePr>(F.XAlign, 'XAlign'),
  twips<CFramePr>(F.Y, 'Y'),
  byte<CFramePr>(F.YAlign, 'YAlign'),
]);

/** Lists are known by their numbers in the file; the list of number 0 is none. */
const numbering: ItemField<CParaPr> = {
  items: [T.NumPr],
  // The level is 0 unless the item says otherwise, and is held within 0 to 8, so that 12 becomes
  // 8. A number of the file is no id of the document, so the NumPr is put into the result together
  // with it and has no NumId yet. Number 0 needs no such step. Without any number, NumId stays
  // undefined.
  read({ stream, result }, into, _item, length) {
    const numPr = new NumPr(undefined, 0);
    let number: number | undefined;
    // What stands beside level and number is kept with the paragraph under a shifted item number,
    // so that it is not taken for an item of the paragraph itself.
    const keep = (item: number, size: number): void =>
      keepItem(into, itemBesideNumber(item), stream.data.slice(stream.cur, stream.cur + size));
    const take = (item: number): void => {
      const value = stream.GetLong();
      if (item === T.NumPr_lvl) numPr.Lvl = Math.max(0, Math.min(value, 8));
      else if (item === T.NumPr_id) number = value;
    };
    properties.read(stream, length, take, keep);
    into.NumPr = numPr;
    if (number === 0) numPr.NumId = '0';
    else if (number !== undefined) result.paraNumPrs.push({ numPr, number });
  },
  write({ memory, params }, framing, from) {
    const { NumPr: numPr } = from;
    if (!numPr) return;
    const mark = framing.open(memory, T.NumPr);
    if (numPr.Lvl !== undefined) properties.long(memory, T.NumPr_lvl, numPr.Lvl);
    const { NumId: id, Lvl: level = 0 } = numPr;
    // For each list this holds how many levels are needed, which is the highest level in use plus
    // one: after levels 2 and 0 it is 3.
    if (id) params.usedLevels.set(id, Math.max(level + 1, params.usedLevels.get(id) ?? 0));
    // The id '0' is a string that is not empty, so being in no list is written as 0. A missing id
    // writes no number, which leaves the list open.
    if (numPr.NumId) properties.long(memory, T.NumPr_id, numPr.IsZero() ? 0 : params.numberOf(numPr.NumId));
    // The low byte is the item's own number again, as it was before itemBesideNumber.
    for (const { item, bytes } of keptOf(from)) if (isBesideNumber(item)) properties.bytes(memory, item & 255, bytes);
    closeItem(memory, mark);
  },
};

/**
 * The fields stand apart from the exported list because the formatting before a change uses them
 * too. It has no field for a tracked change, so records of changes cannot nest.
 */
const formatting: readonly ItemField<CParaPr>[] = [
  styleName<CParaPr>(T.PStyle, 'PStyle'),
  flag<CParaPr>(T.KeepNext, 'KeepNext'),
  flag<CParaPr>(T.KeepLines, 'KeepLines'),
  flag<CParaPr>(T.PageBreakBefore, 'PageBreakBefore'),
  inner<CParaPr, CFramePr>(T.FramePr, 'FramePr', frame, () => new CFramePr()),
  flag<CParaPr>(T.WidowControl, 'WidowControl'),
  numbering,
  flag<CParaPr>(T.SuppressLineNumbers, 'SuppressLineNumbers'),
  flag<CParaPr>(T.SuppressAutoHyphens, 'SuppressAutoHyphens'),
  part<CParaPr, CParaBorders>(
    T.pBdr,
    ({ Brd }) => Brd,
    borders<CParaBorders>('Top', 'Left', 'Bottom', 'Right', 'Between', 'Bar'),
  ),
  inner<CParaPr, CDocumentShd>(T.Shd, 'Shd', shadingItems, () => new CDocumentShd()),
  tabs,
  flag<CParaPr>(T.SnapToGrid, 'SnapToGrid'),
  flag<CParaPr>(T.AutoSpaceDE, 'AutoSpaceDE'),
  flag<CParaPr>(T.AutoSpaceDN, 'AutoSpaceDN'),
  flag<CParaPr>(T.OverflowPunct, 'OverflowPunct'),
  flag<CParaPr>(T.Bidi, 'Bidi'),
  lineSpacing,
  part<CParaPr, CParaInd>(T.Ind, ({ Ind }) => Ind, indent),
  flag<CParaPr>(T.ContextualSpacing, 'ContextualSpacing'),
  alignment<CParaPr>('byte', T.Jc, 'Jc'),
  byte<CParaPr>(T.OutlineLvl, 'OutlineLvl'),
];

/** The formatting of a paragraph. */
export const paragraphItems = new ItemList<CParaPr>(
  properties,
  [...formatting, formattingBefore(T.pPrChange, c_oSerRevision.pPr, new ItemList<CParaPr>(properties, formatting))],
  { elsewhere: [T.pPr_rPr, T.SectPr] },
);
