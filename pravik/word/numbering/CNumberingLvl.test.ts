/*
 * Checks list levels by themselves, without a document: how ready-made levels and labels are
 * built, what previews and statistics make of them, and whether a level comes through binary,
 * JSON, copying and the dialog record unchanged. Most tests get their level from levelOf or
 * customLevel and compare labels through textOf, where a number stands for the number of that
 * level, counted from 0, and a string for itself.
 */
import { expect, test } from 'vitest';
import {
  c_oKweNumberingFormat as formats,
  c_oKweNumberingLevel as kinds,
  c_oKweMultiLevelNumbering as lists,
  c_oKweNumberingSuff as suffixes,
} from '../../common/base/codes/numberingFormats.ts';
import { align_Center, align_Left, align_Right } from '../../common/base/codes/textFormatting.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { CNumberingLvl } from './CNumberingLvl.ts';
import { CNumberingLvlLegacy } from './CNumberingLvlLegacy.ts';
import type { KweNumberingLvl } from './interfaceRecords.ts';
import { GetNumberingObjectByDeprecatedTypes, GetNumberingSymbols } from './listDescriptions.ts';

/**
 * The list kind comes first here, while InitDefault wants the level first.
 */
const levelOf = (kind: number | undefined, index: number): CNumberingLvl => {
  const level = new CNumberingLvl();
  level.InitDefault(index, kind);
  return level;
};

const textOf = (level: CNumberingLvl): (string | number)[] => level.LvlText.map(({ Value }) => Value);

// Each row holds kind, level, format, alignment, label, and the left and first-line indents in
// points. 'Chapter ' is spread because a label keeps one element per character. 99 is no known
// list and has to give bullets.
test.each([
  [lists.Numbered, 2, formats.LowerRoman, align_Right, [2, '.'], 108, -9],
  [lists.Numbered, 5, formats.LowerRoman, align_Right, [5, '.'], 216, -9],
  [lists.MultiLevel_1_a_i, 1, formats.LowerLetter, align_Left, [1, ')'], 36, -18],
  [lists.MultiLevel_1_11_111, 2, formats.Decimal, align_Left, [0, '.', 1, '.', 2, '.'], 61.2, -25.2],
  [lists.MultiLevel_1_11_111_NoInd, 1, formats.Decimal, align_Left, [0, '.', 1, '.'], 28.8, -28.8],
  [lists.MultiLevel_Chapter, 0, formats.Decimal, align_Left, [...'Chapter ', 0], 0, 0],
  [lists.MultiLevel_Chapter, 1, formats.None, align_Left, [], 0, 0],
  [lists.MultiLevel_Bullet, 4, formats.Bullet, align_Left, ['\u00a8'], 90, -18],
  [99, 4, formats.Bullet, align_Left, ['o'], 180, -18],
])('ready-made list %i, level %i', (kind, index, format, jc, text, left, first) => {
  const level = levelOf(kind, index);
  expect([level.Format, level.Jc, textOf(level)]).toEqual([format, jc, text]);
  // Indents are stored in millimetres, so the points are converted, and compared loosely because
  // of rounding.
  expect(level.ParaPr.Ind.Left).toBeCloseTo(left * g_dKoef_pt_to_mm);
  expect(level.ParaPr.Ind.FirstLine).toBeCloseTo(first * g_dKoef_pt_to_mm);
});

// %n counts from 1 and is a number only up to the label's own level: on level 0, %2 stays text, as
// do %0 and %3 on level 1. The emoji must stay one element although it takes two UTF-16 units.
test.each([
  [0, '(%1)', ['(', 0, ')']],
  [1, '%1.%2.', [0, '.', 1, '.']],
  [0, '%2.', ['%', '2', '.']],
  [1, '%0 %3%', ['%', '0', ' ', '%', '3', '%']],
  [8, '😀%9', ['😀', 8]],
])('a label of level %i is read from %s', (index, text, expected) => {
  const level = new CNumberingLvl();
  level.SetByFormat(index, formats.Decimal, text, align_Center);
  expect(textOf(level)).toEqual(expected);
  expect(level.Jc).toBe(align_Center);
});

test('a preview shows the n-th item of a level below the first of those above', () => {
  const levels = Array.from({ length: 9 }, (_, index) => levelOf(lists.MultiLevel_1_11_111, index));
  levels[0]!.Start = 5;
  levels[0]!.SetFormat(formats.UpperRoman);
  // Level 0 shows its Start, 5, as V; level 1 shows Start - 1 + n = 1 - 1 + 3 = 3.
  expect(levels[1]!.GetStringByLvlText(levels, 1, 3)).toBe('V.3.');
  expect(levels[1]!.GetStringByLvlText(levels, 1, 3, undefined, true)).toBe('5.3.');
  // Without n the numbers are left out and only the two dots remain.
  expect(levels[1]!.GetStringByLvlText(null, 1, null)).toBe('..');
  levels[1]!.SetImage('dot.png');
  // One picture stands for each text element, here the two dots; the numbers do not count.
  expect(levels[1]!.GetDrawingContent(levels, 1, 3)).toEqual({ image: 'dot.png', amount: 2 });
});

test('statistics count a label as a word and its suffix as a blank', () => {
  const counted: string[] = [];
  levelOf(lists.MultiLevel_Chapter, 0).CollectDocumentStatistics({
    Add_Symbol: (isSpace) => counted.push(isSpace ? ' ' : 'x'),
    Add_Word: () => counted.push('W'),
  });
  // "Chapter" is a word of seven symbols, then come its blank, the number as a second word of one
  // symbol, and the blank for the suffix.
  expect(counted.join('')).toBe('Wxxxxxxx Wx ');
});

function customLevel(): CNumberingLvl {
  const level = levelOf(lists.MultiLevel_1_11_111, 3);
  level.TextPr.Set_FromObject({ Bold: true, FontSize: 9, Color: { r: 1, g: 2, b: 3 } });
  // All of these differ from the defaults, so a value that gets lost on the way shows up.
  Object.assign(level, { PStyle: 's', Start: 4, Restart: 2, Suff: suffixes.Space, IsLgl: true, Jc: align_Right });
  return level;
}

test('a level survives its binary, its text form and a copy', () => {
  const level = customLevel();
  // The negative value and the largest unsigned 32-bit number would show a mix-up of signed and
  // unsigned writing.
  level.Legacy = new CNumberingLvlLegacy(true, -5, 4_294_967_295);
  level.SetImage('star.png');
  level.kept = [{ item: 99, bytes: new Uint8Array([1, 2]) }];
  const writer = new CMemory();
  level.WriteToBinary(writer);
  const read = new CNumberingLvl();
  read.ReadFromBinary(new FT_Stream2(writer.GetData().slice()));
  const json = CNumberingLvl.FromJson(JSON.parse(JSON.stringify(level.ToJson(3))))!;
  // IsEqual looks at neither the picture nor the kept items, so they are compared here.
  expect([read.GetImage(), read.kept]).toEqual([level.GetImage(), level.kept]);
  for (const other of [read, json, level.Copy()]) {
    expect(other.Legacy).toEqual(level.Legacy);
    // Two records of old spacing are never the same, so that they count as equal only without one.
    expect(other.IsEqual(level)).toBe(false);
    // Sharing one record makes the comparison by identity succeed, so the second check covers all
    // the other fields.
    other.Legacy = level.Legacy;
    expect(other.IsEqual(level)).toBe(true);
  }
});

test('the dialog takes a level over, and gives back one whose label replaces the old one', () => {
  const values: Record<string, unknown> = {};
  // Stands in for the dialog's record: put_X stores under X and get_X reads it back. TextPr and
  // ParaPr are assigned directly and land in the same object.
  const record = new Proxy(values, {
    get: (_, name: string) =>
      name.startsWith('put_')
        ? (value: unknown) => {
            values[name.slice(4)] = value;
          }
        : name.startsWith('get_')
          ? () => values[name.slice(4)]
          : values[name],
  }) as unknown as KweNumberingLvl;
  const level = customLevel();
  level.FillToKweNumberingLvl(record);
  const other = levelOf(lists.Numbered, 0);
  // An element of an unknown type must be dropped, or the labels below would differ.
  values['Text'] = [...(values['Text'] as unknown[]), { get_Type: () => 7, get_Value: () => 'unknown' }];
  other.FillFromKweNumberingLvl(record);
  expect(textOf(other)).toEqual(textOf(level));
  expect([other.Format, other.Start, other.Suff, other.IsLgl]).toEqual([level.Format, 4, suffixes.Space, true]);
});

test('a label that came from another level shows its own number', () => {
  const level = levelOf(lists.Numbered, 4);
  // The label was [4, '.'], and its own number 4 gives way to 1.
  level.ResetNumberedText(1);
  expect(textOf(level)).toEqual([1, '.']);
});

test('lists that toolbars name by numbers have levels whose signs are known', () => {
  const single = new CNumberingLvl();
  single.SetByType(kinds.DecimalBracket_Right, 0);
  expect(textOf(single)).toEqual([0, ')']);
  expect(GetNumberingSymbols(GetNumberingObjectByDeprecatedTypes(0, 1))).toBe('\u00b7');
  expect(GetNumberingSymbols(GetNumberingObjectByDeprecatedTypes(1, 2))).toBe('1)');
  expect(GetNumberingObjectByDeprecatedTypes(2, 2)?.Lvl).toHaveLength(9);
  expect(GetNumberingObjectByDeprecatedTypes(1, -1)).toEqual({ Type: 'remove' });
  // Input that is no list description gives an empty text instead of an error.
  for (const wrong of [null, {}, { Lvl: 'x' }, { Lvl: [null] }]) expect(GetNumberingSymbols(wrong)).toBe('');
});
