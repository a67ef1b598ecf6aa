/*
 * These tests check that the mark's setters, its change classes and the history agree with one
 * another. An edit on a ParaTextPr runs through the global history, which the tests replace before
 * they build a mark, and the resulting change is undone, redone, or written to bytes and loaded
 * into a second mark. The remaining tests call the change classes directly to pin down merging,
 * the byte layout of a highlight and the announcing of pictures. Formatting is compared by value
 * with Is_Equal, since changes copy records and the objects themselves differ.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fonthint_EastAsia, highlight_None, vertalign_SubScript } from '../../base/codes/textFormatting.ts';
import { resetIds, setCollaborativeEditing, setHistory } from '../../base/globals.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import type { CoEditing } from '../../base/services.ts';
import { CreateBlipFillUniFillFromUrl, CreateSolidFillRGB } from '../../format/fills/createFill.ts';
import { CHistory } from '../../history/CHistory.ts';
import { type CChangesBase, createChange } from '../../history/changes/CChangesBase.ts';
import { CDocumentColor } from '../CDocumentColor.ts';
import { CLang } from './CLang.ts';
import { CRFonts } from './CRFonts.ts';
import { CTextPr } from './CTextPr.ts';
import { fontNamed } from './FontReference.ts';
import { ParaTextPr } from './ParaTextPr.ts';
import {
  CChangesParaTextPrHighLight,
  CChangesParaTextPrLang,
  CChangesParaTextPrLangVal,
  CChangesParaTextPrRFonts,
  CChangesParaTextPrRFontsAscii,
  CChangesParaTextPrUnifill,
  CChangesParaTextPrValue,
} from './ParaTextPrChanges.ts';

/** A record of a class with some fields set. */
const having = <T extends object>(Class: new () => T, values: Partial<T>): T => Object.assign(new Class(), values);

/**
 * Made anew for each test, so undo points of one test can't reach another.
 */
let history: CHistory;

beforeEach(() => {
  resetIds();
  history = new CHistory();
  setHistory(history);
});
afterEach(() => {
  setHistory(null);
  setCollaborativeEditing(null);
});

/**
 * Sends a change through bytes as a co-author would get it. The type is not in the bytes that the
 * change writes, so it is passed to createChange separately; the non-null assertion holds only for
 * types that are registered. The new change belongs to the given owner, not to the mark that was
 * edited.
 */
function overTheWire(change: CChangesBase, owner: object): CChangesBase {
  const memory = new CMemory();
  change.WriteToBinary(memory);
  const arrived = createChange(change.Type, owner)!;
  arrived.ReadFromBinary(new FT_Stream2(memory.GetData()));
  return arrived;
}

/**
 * The list mixes single fields with whole records (Set_RFonts, Set_Lang, Set_Value) because these
 * interfere: a field edit after a whole one writes into the record that the whole change has just
 * put in place.
 */
const edits: readonly ((mark: ParaTextPr) => void)[] = [
  (mark) => mark.SetBold(true),
  (mark) => mark.SetBold(false),
  (mark) => mark.SetItalicCS(true),
  (mark) => mark.SetFontSize(12.5),
  (mark) => mark.Set_Color(new CDocumentColor(1, 2, 3)),
  (mark) => mark.Set_Unifill(CreateSolidFillRGB(4, 5, 6)),
  (mark) => mark.Set_VertAlign(vertalign_SubScript),
  (mark) => mark.Set_HighLight(highlight_None),
  (mark) => mark.Set_HighLight(new CDocumentColor(255, 255, 0)),
  (mark) => mark.SetHighlightColor(null),
  (mark) => mark.Set_RStyle('7'),
  (mark) => mark.Set_Spacing(-1),
  (mark) => mark.ApplyFontFamily('Arial'),
  (mark) => mark.SetRFontsEastAsia(fontNamed('Batang')),
  (mark) => mark.SetRFontsHint(fonthint_EastAsia),
  (mark) => mark.SetRFontsCSTheme('minorBidi'),
  (mark) => mark.Set_RFonts(having(CRFonts, { CS: fontNamed('Mangal') })),
  (mark) => mark.Set_Lang(having(CLang, { Val: 1031 })),
  (mark) => mark.Set_Lang_Bidi(1025),
  (mark) => mark.Apply_TextPr(having(CTextPr, { Caps: true, FontSize: 9 })),
  (mark) => mark.Set_Value(having(CTextPr, { SmallCaps: true })),
  (mark) => mark.Clear_Style(),
];

// A fixed seed makes the run repeatable. The first step gives 48271, and 48271 % 22 is 3, so it
// starts with SetFontSize(12.5).
test('any edits are undone and redone, and reach a co-author alike', () => {
  const mark = new ParaTextPr();
  const theirs = new ParaTextPr();
  const recorded: CChangesBase[] = [];
  // Bound before the spy takes its place; calling history.Add inside the mock would call the mock
  // again.
  const add = history.Add.bind(history);
  vi.spyOn(history, 'Add').mockImplementation((change) => {
    if (change) recorded.push(change);
    add(change);
  });
  // Holds the state before the first edit and one after each step, 121 in all. Copies are needed
  // because field changes write into the mark's live record.
  const states = [mark.Value.Copy()];
  let random = 1;
  for (let step = 0; step < 120; step++) {
    random = (random * 48_271) % 2_147_483_647;
    history.Create_NewPoint(0);
    // Marks where this step's changes begin, as one edit may record many (Clear_Style) or none (a
    // value already set).
    const count = recorded.length;
    edits[random % edits.length]!(mark);
    // The position differs at each step, so every history point holds at least one change even
    // when the chosen edit repeats a value.
    mark.Set_Position(step);
    states.push(mark.Value.Copy());
    for (const change of recorded.slice(count)) overTheWire(change, theirs).Load();
    expect(theirs.Value.Is_Equal(mark.Value)).toBe(true);
  }
  // Leaves out the last state, which the mark is already in, and walks back to the empty one.
  for (const state of states.slice(0, -1).reverse()) {
    history.Undo();
    expect(mark.Value.Is_Equal(state)).toBe(true);
  }
  // Leaves out the first state, which the mark has returned to, and walks forward to the last.
  for (const state of states.slice(1)) {
    history.Redo();
    expect(mark.Value.Is_Equal(state)).toBe(true);
  }
});

test('the mark is shown in the formatting of its paragraph, scaled, and in its own on top', () => {
  const mark = new ParaTextPr();
  expect(mark.GetCompiledPr()).toMatchObject({ FontSize: 10, RFonts: { Ascii: { Name: 'Times New Roman' } } });
  const TextPr = having(CTextPr, { FontSize: 12, FontSizeCS: 8 });
  mark.Parent = {
    Get_CompiledPr2: () => ({ TextPr }),
    getLayoutFontSizeCoefficient: () => 0.5,
    Refresh_RecalcData2() {},
  };
  // Inherited sizes are halved, 12 to 6 and 8 to 4. The mark's own 20 below is not scaled, and the
  // paragraph's 12 stays as it was because the mark works on a copy.
  expect(mark.GetCompiledPr()).toMatchObject({ FontSize: 6, FontSizeCS: 4 });
  mark.Value.FontSize = 20;
  expect(mark.GetCompiledPr().FontSize).toBe(20);
  expect(TextPr.FontSize).toBe(12);
});

test('clearing the mark leaves its languages, and one font leaves East Asian text what it inherits', () => {
  const mark = new ParaTextPr({ Bold: true, Lang: { Val: 1031 }, RFonts: { EastAsia: { Name: 'Batang' } } });
  mark.ApplyFontFamily('Arial');
  expect(mark.Value.RFonts).toMatchObject({ Ascii: { Name: 'Arial', Index: -1 }, EastAsia: undefined });
  mark.Clear_Style();
  expect(mark.Value.RFonts.Is_Empty()).toBe(true);
  expect(mark.Value).toMatchObject({ Bold: undefined, Lang: { Val: 1031 } });
});

test('a change of one font or language goes into that of all; a change of everything replaces it', () => {
  const mark = new ParaTextPr();
  const whole = new CChangesParaTextPrRFonts(mark);
  // A change of another mark is let through with true but not folded in, so New stays undefined.
  expect(whole.Merge(new CChangesParaTextPrRFontsAscii(new ParaTextPr(), undefined, fontNamed('X')))).toBe(true);
  expect(whole.New).toBeUndefined();
  expect(whole.Merge(new CChangesParaTextPrRFontsAscii(mark, undefined, fontNamed('Arial')))).toBe(true);
  expect(whole.New?.Ascii?.Name).toBe('Arial');
  const languages = new CChangesParaTextPrLang(mark, undefined, new CLang());
  expect(languages.Merge(new CChangesParaTextPrLangVal(mark, undefined, 1031))).toBe(true);
  expect(languages.New?.Val).toBe(1031);
  const everything = new CChangesParaTextPrValue(mark, undefined, new CTextPr());
  expect([whole.Merge(everything), languages.Merge(everything)]).toEqual([false, false]);
});

test('a removed highlight takes one word', () => {
  const memory = new CMemory();
  new CChangesParaTextPrHighLight(new ParaTextPr(), highlight_None, undefined).WriteToBinary(memory);
  // 19 is 1 (Color, true by default) + 2 (New unset) + 16 (Old was no highlight), as a
  // little-endian word. No colour follows, since neither value is one.
  expect([...memory.GetData()]).toEqual([19, 0, 0, 0]);
});

test('the picture in a co-author’s fill is loaded', () => {
  const Add_NewImage = vi.fn();
  setCollaborativeEditing({ Add_NewImage } as unknown as CoEditing);
  const mark = new ParaTextPr();
  new CChangesParaTextPrUnifill(mark, undefined, CreateBlipFillUniFillFromUrl('image1.png')).Load();
  new CChangesParaTextPrUnifill(mark, undefined, CreateSolidFillRGB(1, 2, 3)).Load();
  // Only the picture fill is announced; the solid fill that is loaded after it adds no call.
  expect(Add_NewImage.mock.calls).toEqual([['image1.png']]);
  expect(mark.Value.Unifill?.isSolidFillRGB()).toBe(true);
});
