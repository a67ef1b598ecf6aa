/*
 * Exercises the style sheet of a document: how Get_Pr merges formatting, how built-in styles are
 * added, recognised and restored, and how styles stay tied to lists, paragraphs and each other.
 * The document opened before each test has an empty sheet, which `add` fills. Tests that need the
 * built-in styles open another document and assign it to `opened`, so that the helpers work on
 * that one. Many tests change something, ask again, then undo, because what was compiled earlier
 * must not outlive a change in either direction.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  styletype_Character,
  styletype_Numbering,
  styletype_Paragraph,
  styletype_Table,
} from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweMultiLevelNumbering as lists } from '../../common/base/codes/numberingFormats.ts';
import {
  c_oKweTOCStylesType,
  c_oKweTOFStylesType,
  document_compatibility_mode_Word12,
  document_compatibility_mode_Word15,
} from '../../common/base/codes/textFormatting.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { builtInStyleKeys, getDefaultStyleName, getDefaultStyleObject, getDefinitionByKey } from './builtInStyles.ts';
import { CStyle } from './CStyle.ts';
import { kwe_CStyle } from './kwe_CStyle.ts';
import { closeTestDocument, openTestDocument, TestParagraph } from './testing/document.ts';

let opened: ReturnType<typeof openTestDocument>;
beforeEach(() => {
  opened = openTestDocument(false);
});
afterEach(closeTestDocument);

/**
 * The base is given as a style, not as an id. The values pass through SetFromObject, which does
 * not look at the conditional parts of tables; tests set those with their own setters.
 */
function add(name: string, values: object = {}, basedOn?: CStyle, type = styletype_Paragraph): CStyle {
  const style = new CStyle(name, basedOn?.Id, null, type);
  style.SetFromObject(values);
  opened.styles.Add(style);
  return style;
}

const paragraphPr = (style: CStyle | null, ...surrounding: never[]) =>
  opened.styles.Get_Pr(style?.Id, styletype_Paragraph, ...surrounding);

test('formatting comes from the defaults, the table, the chain of styles with their lists, then the style itself', () => {
  const { styles, numbering } = opened;
  const num = numbering.CreateNum();
  num.CreateDefault(lists.MultiLevel_1_11_111);
  const base = add('base', {
    TextPr: { Bold: true, FontSize: 12 },
    ParaPr: { Ind: { Left: 1, Right: 2 }, Spacing: { Before: 3 } },
  });
  const listed = add(
    'listed',
    { TextPr: { FontSize: 14 }, ParaPr: { NumPr: new NumPr(num.Id), Ind: { Left: 7 } } },
    base,
  );
  const heir = add('heir', { ParaPr: { NumPr: new NumPr(undefined, 1) } }, listed);
  const table = { TextPr: Object.assign(new CTextPr(), { Italic: true, FontSize: 5 }), ParaPr: new CParaPr() };
  table.ParaPr.Spacing.After = 9;
  const { TextPr, ParaPr } = styles.Get_Pr(listed.Id, styletype_Paragraph, table);
  // The size is 5 in the table, 12 in `base` and 14 in `listed`, and the last one wins. Italic is
  // left from the table, Bold from `base`, and Underline from the defaults.
  expect(TextPr).toMatchObject({ Bold: true, Italic: true, FontSize: 14, Underline: false });
  // Left 7 is the style's own and beats the indent of its list. FirstLine comes from level 0 of
  // the list, which is taken as no level is named, and Right 2 comes from `base`.
  expect([ParaPr.Ind.Left, ParaPr.Ind.FirstLine, ParaPr.Ind.Right]).toEqual([7, -6.35, 2]);
  expect([ParaPr.Spacing.Before, ParaPr.Spacing.After, ParaPr.NumPr!.Lvl]).toEqual([3, 9, 0]);
  // The heir names another level of the same list, whose indent comes before those of its own only.
  const inherited = paragraphPr(heir).ParaPr;
  // NumPr is merged field by field: the list comes from `listed` and the level from `heir`. The
  // indent of level 1 then replaces the 7 that `listed` set further down the chain.
  expect([inherited.NumPr, inherited.Ind.Left]).toEqual([new NumPr(num.Id, 1), num.GetLvl(1)!.ParaPr.Ind.Left]);
  // Asked for as characters, the same style gives just what its chain sets. The defaults are left
  // out, or Underline would be there as false and the comparison would fail.
  expect(
    styles
      .Get_Pr(listed.Id, styletype_Character)
      .TextPr.Is_Equal(Object.assign(new CTextPr(), { Bold: true, FontSize: 14 })),
  ).toBe(true);
});

// Levels count from 0, so 'Heading 2' gives 1. The names beginning with 'Like' are no headings
// themselves, which shows that the level is inherited. An explicit 9 beats the 2 that the name
// would give, and a heading without a number gives no level.
test('a style is for headings by its name, too, unless it says another level', () => {
  const levels = [add('Heading 2'), add('heading 3', { ParaPr: { OutlineLvl: 9 } }), add('Heading')].map(
    (style) => paragraphPr(add(`Like ${style.Name}`, {}, style)).ParaPr.OutlineLvl,
  );
  expect(levels).toEqual([1, 9, undefined]);
});

test('what is compiled belongs to the caller, and follows changes of styles, lists and defaults, undone ones too', () => {
  const { styles, history, numbering } = opened;
  const num = numbering.CreateNum();
  const base = add('base', { TextPr: { FontSize: 12 }, ParaPr: { NumPr: new NumPr(num.Id, 0) } });
  const style = add('style', {}, base);
  // Writes into the result on purpose: if Get_Pr handed out an object that it keeps, the next call
  // would return 99.
  paragraphPr(style).TextPr.FontSize = 99;
  expect(paragraphPr(style).TextPr.FontSize).toBe(12);
  history.Create_NewPoint(0);
  base.Set_TextPr({ FontSize: 13 });
  num.ShiftLeftInd(50);
  // Both changes are made outside `style`, one in its base and one in its list, and both must
  // reach it. The left indent becomes 50 itself, not 50 more than the former 12.7.
  expect([paragraphPr(style).TextPr.FontSize, paragraphPr(style).ParaPr.Ind.Left]).toEqual([13, 50]);
  history.Undo();
  expect([paragraphPr(style).TextPr.FontSize, paragraphPr(style).ParaPr.Ind.Left]).toEqual([12, 12.7]);
  history.Create_NewPoint(0);
  style.Set_BasedOn(null);
  // The defaults are replaced by a changed copy. Writing into the present object would alter the
  // very values that Undo has to bring back.
  styles.Set_DefaultTextPr(Object.assign(styles.Default.TextPr.Copy(), { FontSize: 8 }));
  expect(paragraphPr(style).TextPr.FontSize).toBe(8);
  history.Undo();
  expect(paragraphPr(style).TextPr.FontSize).toBe(12);
});

test('a document keeps its own headings when it gets the built-in styles that it lacks', () => {
  const { styles } = opened;
  // The names differ from each other in their capitals, since a file may write either form. Both
  // must count as the built-in headings, or the document would end up with two of them.
  const own = add('heading 1', { TextPr: { FontSize: 40 } });
  const other = add('Heading 2');
  styles.AddMissingStyles();
  const title = styles.Get(styles.GetStyleIdByName('TOC Heading'))!;
  // The added 'TOC Heading' is based on the document's own heading, not on a second built-in one,
  // and the size of 40 is left as it was.
  expect([styles.GetDefaultHeading(0), title.BasedOn, own.TextPr.FontSize]).toEqual([own.Id, own.Id, 40]);
  expect(styles.Get(other.Id)).toBe(other);
  const names = Object.values(styles.Style).map(({ Name }) => Name!.toLowerCase());
  expect(names).toHaveLength(new Set(names).size);
});

test('styles stand in lists as a file marks them, or as people choose them where it marks none', () => {
  const { styles } = opened;
  const all = ['heading 1', 'heading 1 char', 'Dish'].map((name) => add(name));
  const listed = (): boolean[] => all.map((style) => styles.isListed(style));
  for (const style of Object.values(styles.Style)) style.qFormat = null;
  styles.ListUnmarkedStyles();
  // With no style marked, the call marks those that people would choose, which leaves out 'heading
  // 1 char'.
  expect(listed()).toEqual([true, false, true]);
  // Now 'heading 1' is still marked, so the sheet counts as one that has marks, and the second
  // call must not bring 'Dish' back.
  all[2]!.qFormat = null;
  styles.ListUnmarkedStyles();
  expect(listed()).toEqual([true, false, false]);
});

test('a built-in style belongs to the file while it is changed, and no longer when that is undone', () => {
  const { styles, history } = opened;
  styles.AddMissingStyles();
  const heading = styles.Get(styles.GetDefaultHeading(0))!;
  const states = [heading.isOffered];
  history.Create_NewPoint(0);
  heading.SetNumPr('list', 0);
  // The second change to the same field matters: setField notes the value from before the first
  // one only. Undo goes back past both, and isOffered then finds the field equal to that note
  // again.
  heading.SetNumPr('other', 0);
  states.push(heading.isOffered);
  history.Undo();
  states.push(heading.isOffered);
  history.Redo();
  expect([...states, heading.isOffered]).toEqual([true, false, true, false]);
});

test('styles that are based on each other end', () => {
  const { styles } = opened;
  const first = add('first', { TextPr: { Bold: true } });
  const second = add('second', { TextPr: { Italic: true } }, first);
  const third = add('third', {}, first);
  const lost = add('lost');
  // This closes a ring: `first` is now based on `second`, which is based on `first`. Following the
  // chain has to stop at a style already met, yet still collect Bold and Italic from both.
  first.Set_BasedOn(second.Id);
  lost.Set_BasedOn('nowhere');
  expect(paragraphPr(first).TextPr).toMatchObject({ Bold: true, Italic: true });
  expect(new Set(styles.private_GetAllBasedStylesId(first.Id))).toEqual(
    new Set([first, second, third].map(({ Id }) => Id)),
  );
  // The id that was asked for is part of the answer even where no style has it, so heirs of a lost
  // style can still be found.
  expect(styles.private_GetAllBasedStylesId('nowhere')).toEqual(['nowhere', lost.Id]);
});

test('a table style brings the parts of its whole chain', () => {
  const base = add('base', { TablePr: { TableInd: 3 } }, undefined, styletype_Table);
  base.Set_TableFirstRow({ TextPr: { Bold: true }, TableCellPr: { NoWrap: true } });
  const heir = add('heir', {}, base, styletype_Table);
  heir.Set_TableFirstRow({ TextPr: { Italic: true } });
  const compiled = opened.styles.Get_Pr(heir.Id, styletype_Table);
  // The indent comes from `base`; neither style sets a layout, so that is the default.
  expect([compiled.TablePr.TableInd, compiled.TablePr.TableLayout]).toEqual([3, 1]);
  expect(compiled.TableFirstRow.TextPr).toMatchObject({ Bold: true, Italic: true });
  // Merging must work on a copy of the part. If Italic turned up in the base's own first row,
  // compiling one heir would have changed the style for all others.
  expect([compiled.TableFirstRow.TableCellPr.NoWrap, base.TableFirstRow!.TextPr.Italic]).toEqual([true, undefined]);
  // Neither style formats this cell, so it equals the empty part that a new style makes when
  // asked.
  expect(compiled.TableBRCell.Is_Equal(new CStyle().TableBRCell)).toBe(true);
});

test('the built-in styles refer to each other, and a new document looks as its definitions say', () => {
  const { styles } = (opened = openTestDocument());
  for (const key of builtInStyleKeys()) {
    const { BasedOn, Next, Link, Name } = getDefinitionByKey(key)!;
    // The look-up by name must give the same object as the one by key, so two definitions that
    // share a name would fail here.
    expect(getDefaultStyleObject(Name)).toBe(getDefinitionByKey(key));
    // Definitions refer to each other by key; a key that leads to no name would leave a style with
    // a broken tie.
    for (const other of [BasedOn, Next, Link]) if (other) expect(getDefaultStyleName(other)).toBeTruthy();
  }
  for (const { Name } of Object.values(styles.Style))
    expect([Name, styles.Is_DefaultStyleChanged(Name!)]).toEqual([Name, false]);
  for (let level = 0; level < 9; level++) {
    const heading = styles.GetDefaultHeading(level)!;
    const { ParaPr } = styles.Get_Pr(heading, styletype_Paragraph);
    expect([styles.GetHeadingLevelById(heading), ParaPr.OutlineLvl, ParaPr.KeepNext]).toEqual([level, level, true]);
  }
  // The name counts from 1 and the level from 0, so 'Heading 3' is 2; -1 stands for a name that is
  // no heading.
  expect([styles.GetHeadingLevelByName('Heading 3'), styles.GetHeadingLevelByName('Title')]).toEqual([2, -1]);
  expect(styles.GetTOCStylesType()).toBe(c_oKweTOCStylesType.Standard);
  expect(styles.GetTOFStyleType()).toBe(c_oKweTOFStylesType.Formal);
  expect(
    ['Table Grid', 'Medium Shading 2 Accent 3', 'heading 1', 'Heading 1 Char', 'Mine'].map((name) =>
      styles.Is_StyleDefaultOOXML(name),
    ),
  ).toEqual([true, true, true, false, false]);
  const { TextPr, ParaPr } = styles.Get_Pr(null, styletype_Paragraph);
  expect([TextPr.FontSize, TextPr.RFonts.AsciiTheme, ParaPr.Spacing.Line]).toEqual([11, 'minorHAnsi', 1.15]);
});

test.each([
  ...(['Simple', 'Standard', 'Modern', 'Classic', 'Web'] as const).map((name) => ['contents', name] as const),
  ...(['Classic', 'Distinctive', 'Centered', 'Simple', 'Web'] as const).map((name) => ['figures', name] as const),
])('a table of %s is recognised as %s', (what, name) => {
  const { styles } = (opened = openTestDocument());
  if (what === 'figures') {
    // The two enumerations have different names, but 'Web' is in both. The cast satisfies the
    // compiler, while the look-up uses the real name of the row.
    styles.Get(styles.GetDefaultTOF())!.CreateTOF(c_oKweTOFStylesType[name as 'Web']);
    expect(styles.GetTOFStyleType()).toBe(c_oKweTOFStylesType[name as 'Web']);
    return;
  }
  const kind = c_oKweTOCStylesType[name as 'Web'];
  for (let level = 0; level < 9; level++) styles.Get(styles.GetDefaultTOC(level))!.CreateTOC(level, kind);
  expect(styles.GetTOCStylesType()).toBe(kind);
  // One differing level out of nine is enough: the look is no longer a known one, and the answer
  // becomes Current.
  styles.Get(styles.GetDefaultTOC(8))!.Set_TextPr({ Strikeout: true });
  expect(styles.GetTOCStylesType()).toBe(c_oKweTOCStylesType.Current);
});

test('a built-in style that is removed gets its first look back, tables with all their parts; any other goes', () => {
  const { styles, paragraphs, history } = (opened = openTestDocument());
  const heading = styles.GetDefaultHeading(0)!;
  const table = styles.GetStyleIdByName('Grid Table 4 Accent 2')!;
  const own = add('Mine');
  const heir = add('Heir', {}, own);
  paragraphs.push(new TestParagraph({ PStyle: own.Id }), new TestParagraph({ PStyle: heir.Id }));
  styles.Get(heading)!.Set_TextPr({ FontSize: 70 });
  styles.Get(heading)!.Set_BasedOn(own.Id);
  styles.Get(table)!.Set_TableFirstRow(null);
  // Without this check, the false after the removal would prove nothing.
  expect(styles.Is_DefaultStyleChanged('heading 1')).toBe(true);
  history.Create_NewPoint(0);
  // The heading is based on 'Mine' at this point, so getting its first look back also has to cut
  // that tie. An id that no style has is passed over.
  for (const id of [heading, table, own.Id, 'nobody']) styles.Remove_StyleFromInterface(id);
  expect(['heading 1', 'Grid Table 4 Accent 2', 'Mine'].map((name) => styles.Is_DefaultStyleChanged(name))).toEqual([
    false,
    false,
    false,
  ]);
  expect(styles.GetDefaultHeading(0)).toBe(heading);
  // A paragraph of the removed style loses its reference, while one of an heir keeps the heir. The
  // restored heading has kept its id, so references to it still hold.
  expect([styles.Get(own.Id), ...paragraphs.map(({ Pr }) => Pr.PStyle)]).toEqual([null, undefined, heir.Id]);
  history.Undo();
  expect([styles.Get(own.Id), styles.Get(heading)!.TextPr.FontSize]).toEqual([own, 70]);
});

test('a list style that gets its first look back stays in its list, or gets one', () => {
  const { styles, numbering } = opened;
  const bullets = add('List Bullet 2');
  styles.Remove_StyleFromInterface(bullets.Id);
  const { NumPr: list } = bullets.ParaPr;
  // The style was added without any list, so the one found here was made when the style got its
  // first look back.
  expect(numbering.GetText(list!.NumId!, 0, [1])).toBe('\u00b7');
  bullets.Set_TextPr({ Bold: true });
  styles.Remove_StyleFromInterface(bullets.Id);
  // The list from the first round is kept, and having one does not count as a change from the
  // definition.
  expect([bullets.ParaPr.NumPr, styles.Is_DefaultStyleChanged('List Bullet 2')]).toEqual([list, false]);
});

test('styles of a list are added with their ties; undo takes the new defaults back', () => {
  const { styles, history } = opened;
  const old = add('Normal');
  styles.UpdateDefaultStyleLinks();
  history.Create_NewPoint(0);
  // 'A' and 'B' name each other as next, so the ties can be set only once both exist. References
  // are looked up among the keys of this list: 'Normal' is none of them, and the style of that
  // name in the document is not taken instead. The entry without a key and the one with an unknown
  // type are left out, which makes four styles with the old one.
  styles.AddStylesFromObject([
    { StyleId: 'a', Name: 'A', Type: styletype_Paragraph, Next: 'b', Default: true },
    { StyleId: 'b', Name: 'B', Type: styletype_Paragraph, Next: 'a', BasedOn: 'Normal' },
    { Name: 'without a key', Type: styletype_Paragraph },
    { StyleId: 'n', Name: 'N', Type: styletype_Numbering, Default: true },
    { StyleId: 'x', Name: 'X', Type: 77 },
  ]);
  const [a, b, n] = ['A', 'B', 'N'].map((name) => styles.Get(styles.GetStyleIdByName(name))!);
  expect([a!.Next, b!.Next, b!.BasedOn]).toEqual([b!.Id, a!.Id, null]);
  expect([styles.GetDefaultParagraph(), styles.Get_Default_Numbering()]).toEqual([a!.Id, n!.Id]);
  expect(Object.keys(styles.Style)).toHaveLength(4);
  history.Undo();
  expect([styles.GetDefaultParagraph(), styles.Get_Default_Numbering()]).toEqual([old.Id, null]);
  expect(Object.values(styles.Style)).toEqual([old]);
});

test('the formatting that a document brings along stays on top of its compatibility mode', () => {
  const { styles } = opened;
  const own = new CTextPr();
  own.FontSize = 13;
  styles.SetDocumentDefaults(null, own);
  styles.UpdateDefaultsDependingOnCompatibility(document_compatibility_mode_Word15);
  expect([styles.Default.TextPr.FontSize, styles.Default.TablePr.TableCellMar.Left!.W]).toEqual([13, 1.9]);
  // For writing, the document's own defaults come back without those of the mode. None were given
  // for paragraphs, so that record is empty.
  expect(styles.GetDefaultTextPrForWrite().Is_Equal(own)).toBe(true);
  expect(styles.GetDefaultParaPrForWrite().Is_Empty()).toBe(true);
  styles.UpdateDefaultsDependingOnCompatibility(document_compatibility_mode_Word12);
  // The margin follows the mode, from 1.9 down to about 0.18, although the size of 13 was laid
  // over it in between.
  expect(styles.Default.TablePr.TableCellMar.Left!.W).toBeCloseTo(25.4 / 144);
});

test('a level learns of the style that names it, unless it has one', () => {
  const { styles, numbering } = opened;
  const num = numbering.CreateNum();
  const [first, second] = [0, undefined].map((lvl, i) => add(`s${i}`, { ParaPr: { NumPr: new NumPr(num.Id, lvl) } }));
  // A reference to a list that does not exist must not stop the check for the other styles.
  add('lost', { ParaPr: { NumPr: new NumPr('nowhere', 0) } });
  styles.Check_StyleNumberingOnLoad(numbering);
  expect(num.GetLvl(0)!.PStyle).toBe(first!.Id);
  // `second` names no level, which counts as level 0 in Get_Pr. That level already names `first`,
  // so no level takes `second`.
  expect(num.FindLvlByStyle(second!.Id)).toBe(-1);
});

test('the level that names a style numbers it, whatever the style says', () => {
  const { styles, numbering } = opened;
  const num = numbering.CreateNum();
  const named = [undefined, 8].map((lvl, i) => add(`s${i}`, { ParaPr: { NumPr: new NumPr(num.Id, lvl) } }));
  for (const [index, style] of named.entries()) num.SetLvlPStyle(index + 1, style.Id);
  styles.Check_StyleNumberingOnLoad(numbering);
  // The styles said no level and 8, but levels 1 and 2 name them, and the word of the list wins.
  expect(named.map(({ ParaPr }) => ParaPr.NumPr?.Lvl)).toEqual([1, 2]);
});

test('a copy keeps the keys of its styles, and changes alone', () => {
  const { styles } = opened;
  const base = add('base', { TextPr: { Bold: true } });
  const style = add('style', {}, base);
  const copy = styles.Copy();
  // The sheet finds the copied style under the old key although the style itself has a new id.
  // References such as BasedOn therefore still lead somewhere, and they lead to the copy's own
  // base, as the changed Bold shows.
  expect(copy.Get(style.Id)!.Id).not.toBe(style.Id);
  copy.Get(base.Id)!.Set_TextPr({ Bold: false });
  expect([copy, styles].map((sheet) => sheet.Get_Pr(style.Id, styletype_Paragraph).TextPr.Bold)).toEqual([false, true]);
});

test('a style that the user describes is made with its linked one', () => {
  const { styles } = opened;
  const base = add('base');
  const [source, link] = [new kwe_CStyle(), new kwe_CStyle()];
  source.put_Name('Mine');
  // The user's description gives the base by name, and the finished style holds its id.
  source.put_BasedOn('base');
  source.fill_TextPr(Object.assign(new CTextPr(), { Bold: true }));
  link.put_Name('Mine Char');
  link.put_Type(styletype_Character);
  source.put_Link(link);
  const style = styles.Create_StyleFromInterface(source);
  const linked = styles.Get(style.Link)!;
  expect([style.BasedOn, style.TextPr.Bold, linked.Name, linked.Type, linked.Link]).toEqual([
    base.Id,
    true,
    'Mine Char',
    styletype_Character,
    style.Id,
  ]);
  // A second call with the same description returns the existing style instead of adding another
  // of the same name.
  expect(styles.Create_StyleFromInterface(source)).toBe(style);
});

test('references to a style follow to the one that takes its place', () => {
  const { styles, paragraphs } = opened;
  const [old, fresh] = [add('Normal'), add('Other')];
  const heir = add('heir', {}, old);
  styles.UpdateDefaultStyleLinks();
  paragraphs.push(new TestParagraph({ PStyle: old.Id }));
  styles.RemapIdReferences(old.Id, fresh.Id);
  // Three kinds of reference have to move together: the base of an heir, the default of the sheet
  // and the style of a paragraph. One left behind would still point to the old id.
  expect([heir.BasedOn, styles.GetDefaultParagraph(), paragraphs[0]!.Pr.PStyle]).toEqual(Array(3).fill(fresh.Id));
});
