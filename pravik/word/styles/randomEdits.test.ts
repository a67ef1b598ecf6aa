/*
 * Makes forty seeded random edits to the styles and lists of a test document, then checks that
 * undo, redo and a replay of the recorded changes in a second document lead to equal states. open
 * prepares the document, editAtRandom makes one edit for each history point, and the dump
 * functions turn the state into values that can be compared. The choices all come from one
 * generator, so the case of a failing seed can be repeated.
 */
import { afterEach, expect, test } from 'vitest';
import { styletype_Character, styletype_Paragraph } from '../../common/base/codes/binary/documentProperties.ts';
import {
  c_oKweNumberingFormat as formats,
  c_oKweMultiLevelNumbering as lists,
} from '../../common/base/codes/numberingFormats.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { CCollaborativeChanges } from '../../common/history/coediting/CCollaborativeChanges.ts';
import type { CNum } from '../numbering/CNum.ts';
import { CStyle } from './CStyle.ts';
import { conditionalParts } from './conditionalParts.ts';
import { closeTestDocument, openTestDocument } from './testing/document.ts';

afterEach(closeTestDocument);

type Opened = ReturnType<typeof openTestDocument>;

/** Numbers below a limit, the same for the same seed. */
function randomFrom(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    // Math.imul keeps the low 32 bits of the product exact, and the mask leaves 31 of them, so the
    // state is never negative.
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff;
    // The lowest bits of such a generator repeat after short periods, so they are dropped. Seed 1
    // gives the state 1103527590, shifted 4310654, and so random(9) starts with 5.
    return (state >> 8) % limit;
  };
}

const bytesOf = (...objects: { Write_ToBinary2(writer: CMemory): void }[]): string => {
  const writer = new CMemory();
  for (const object of objects) object.Write_ToBinary2(writer);
  return Buffer.from(writer.GetData()).toString('base64');
};

/**
 * Keyed by id, since toEqual ignores the order of keys: undoing a removal puts the style back as
 * the last key.
 */
const dumpStyles = ({ styles }: Opened) => ({
  defaults: styles.defaultIds(),
  styles: Object.fromEntries(Object.entries(styles.Style).map(([id, style]) => [id, [style.Link, bytesOf(style)]])),
});
const dumpLists = (nums: readonly CNum[]) => nums.map((num) => [num.Id, bytesOf(num, num.GetAbstractNum()!)]);

function editAtRandom({ styles, numbering }: Opened, random: (limit: number) => number): void {
  const pick = <T>(items: readonly T[]): T => items[random(items.length)]!;
  const style = pick(Object.values(styles.Style));
  const other = pick(Object.values(styles.Style));
  const num = pick(Object.values(numbering.Num));
  const level = random(9);
  const textPr = (): CTextPr => {
    const made = new CTextPr();
    made.Set_FromObject({ Bold: random(2) === 0, FontSize: 8 + random(9), Color: { r: random(256), g: 0, b: 0 } });
    return made;
  };
  // Only the picked function runs. The style, the other style, the list and the level were drawn
  // before it, so every step uses up those draws whichever edit it makes. Removal needs more than
  // three styles, which leaves at least three for later picks.
  pick([
    () => styles.Add(new CStyle(`s${random(99)}`, other.Id, null, pick([styletype_Paragraph, styletype_Character]))),
    () => Object.keys(styles.Style).length > 3 && styles.Remove(style.Id),
    () => style.Set_TextPr(textPr()),
    () => style.Set_ParaPr({ Ind: { Left: random(50) }, KeepNext: random(2) === 0 }),
    () => style.Set_BasedOn(other.Id),
    () => style.Set_Link(pick([null, other.Id])),
    () => style[`Set_${pick(conditionalParts)}`]({ TextPr: textPr() }),
    () => style.Set(other),
    () => styles.AddStylesFromObject([{ StyleId: 'x', Name: 'x', Type: styletype_Paragraph, Default: true }]),
    () => numbering.CreateNum().CreateDefault(pick(Object.values(lists))),
    () => num.SetLvlOverride(pick([null, num.GetLvl(level)!.Copy()]), level, random(4) - 1),
    () => num.SetLvlByFormat(level, pick(Object.values(formats)), `(%${level + 1})`),
    () => num.SetLvlStart(level, random(9)),
    () => num.ApplyTextPr(level, textPr()),
    () => num.ShiftLeftInd(random(30)),
    () => num.LinkWithStyle(level, style.Id, styles),
    () => num.Copy(),
  ])();
}

const open = (): Opened => {
  const opened = openTestDocument(false);
  const { styles, numbering } = opened;
  for (const name of ['a', 'b', 'c']) styles.Add(new CStyle(name));
  // Each edit picks a list before it picks what to do, so one has to exist from the start.
  numbering.CreateNum();
  return opened;
};

test.each(Array.from({ length: 12 }, (_, seed) => seed + 1))(
  'styles and lists come through undo, redo and the way to co-authors (%i)',
  (seed) => {
    const opened = open();
    const { history, numbering, styles } = opened;
    const random = randomFrom(seed);
    // The lists from before the edits. After undo only these are dumped, after redo also those
    // that the edits created.
    const nums = Object.values(numbering.Num);
    const before = [dumpStyles(opened), dumpLists(nums)];
    const steps = 40;
    for (let step = 0; step < steps; step++) {
      // A point of its own for each edit lets undo and redo go through them one at a time.
      history.Create_NewPoint(0);
      editAtRandom(opened, random);
    }
    const after = [dumpStyles(opened), dumpLists(Object.values(numbering.Num))];
    expect(after).not.toEqual(before);
    for (const style of Object.values(styles.Style)) expect(style.Copy().isEqual(style)).toBe(true);

    while (history.Can_Undo() && history.Index > 0) history.Undo();
    expect([dumpStyles(opened), dumpLists(nums)]).toEqual(before);
    while (history.Can_Redo()) history.Redo();
    expect([dumpStyles(opened), dumpLists(Object.values(numbering.Num))]).toEqual(after);

    const converter = new CCollaborativeChanges();
    const sent = history.Points.flatMap(({ Items }) =>
      Items.map(({ Binary }) => converter.ToBase64(Binary.Pos, Binary.Len)),
    );
    // This document is opened without the styles and the list that open adds, so they have to
    // arrive with the changes for the dumps to match.
    const received = openTestDocument(false);
    for (const change of sent) converter.Apply_Data(change);
    expect([dumpStyles(received), dumpLists(Object.values(received.numbering.Num))]).toEqual(after);
  },
);
