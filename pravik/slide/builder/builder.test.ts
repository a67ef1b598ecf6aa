/*
 * Runs small scripts through the real interpreter against presentations built in memory, then
 * checks the value of the script's last expression and often the model behind it. `openSlide`
 * makes a presentation with one slide from the markup of its drawings, and `run` makes that
 * presentation the current document and executes the script as one action. Scripts mostly collect
 * their findings in one array, so the expected arrays have to be read side by side with the last
 * lines of the script. Tests with a source and a target presentation call `run` for each in turn
 * and carry the JSON text between them.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import { setEditor } from '../../common/base/globals.ts';
import type { Wrapper } from '../../common/builder/wrapper.ts';
import { CT_Hyperlink } from '../../common/format/CT_Hyperlink.ts';
import { CRGBColor } from '../../common/format/colors/colorKinds.ts';
import { CSolidFill } from '../../common/format/fills/fillKinds.ts';
import { interpret, loadInterpreter } from '../../common/scripts/Interpreter.ts';
import type { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import { createDiagram } from '../../common/smartart/presets/createDiagram.ts';
import type { SmartArt } from '../../common/smartart/SmartArt.ts';
import { ParaHyperlink } from '../../word/fields/ParaHyperlink.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import { CTiming } from '../model/CTiming.ts';
import { jumpAction, slideAction } from '../show/slideLinks.ts';
import { makeApi } from './index.ts';

/**
 * Filled once in `beforeAll` and shared by the tests, so `run` works inside tests but not while
 * this module is loading.
 */
let module: Awaited<ReturnType<typeof loadInterpreter>>;
beforeAll(async () => {
  await useFontPack();
  module = await loadInterpreter();
});

/**
 * Executes a script and returns the value of its last expression. The global editor is replaced on
 * each call, which is how a test switches between two presentations: what `Api` reaches is the one
 * passed last.
 */
const run = (presentation: CPresentation, script: string): unknown => {
  const ends: (() => void)[] = [];
  const editor = {
    logicDocument: presentation,
    // End actions are collected while the script runs and called after it, but still inside the
    // action, so what they change belongs to the same step as the script itself.
    addBuilderEndAction: (end: () => void) => ends.push(end),
    sendEvent() {},
  };
  setEditor(editor as never);
  let answer: unknown;
  // The answer is assigned within the callback and returned right after, so this relies on
  // `runAction` calling it synchronously.
  presentation.runAction(0, () => {
    answer = interpret(module, script, makeApi() as Wrapper);
    for (const end of ends) end();
  });
  return answer;
};

test('effects come, change places and go; what nobody changed stays to the letter', () => {
  const presentation = openSlide(box(p('a')) + box(p('b')));
  // The main sequence starts as appear, fadeIn, spin. Moving spin to 0 gives spin, appear, fadeIn,
  // so deleting the effect at 1 removes appear and leaves two. The name 'constructor' is tried
  // because a plain object lookup would find it as an inherited property; it has to count as
  // unknown.
  const script = `
    const slide = Api.GetPresentation().GetSlide(0);
    const [one, other] = slide.GetAllDrawings();
    const main = slide.GetMainSequence();
    main.AddEffect(one, 'appear');
    main.AddEffect(other, 'fadeIn', 'afterPrevious');
    const spin = main.AddEffect(one, 'spin');
    const isUnknown = main.AddEffect(one, 'constructor') === null;
    slide.GetInteractiveSequence(one).AddEffect(other, 'flyLeftOut');
    [isUnknown, spin.MoveTo(0), main.GetEffect(0).GetShape().GetInternalId() === one.GetInternalId(),
      main.GetEffect(1).Delete(), main.GetEffectsCount(), slide.GetInteractiveSequence(one).GetEffectsCount()]`;
  const [slide] = presentation.Slides;
  expect(run(presentation, script)).toEqual([true, true, true, true, 2, 1]);
  const { source } = slide!.timing!;
  // What remains, in the order of the source: spin, fadeIn, and then flyLeftOut from the
  // interactive sequence.
  expect(Array.from(source.matchAll(/presetID="(\d+)"/g), ([, id]) => id)).toEqual(['8', '10', '2']);
  const ids = Array.from(source.matchAll(/<p:cTn id="(\d+)"/g), ([, id]) => id);
  // A set drops duplicates, so equal sizes mean that no id occurs twice, even after effects were
  // moved and deleted.
  expect(new Set(ids).size).toBe(ids.length);
  run(
    presentation,
    `Api.GetPresentation().GetSlide(0).GetMainSequence().AddEffect(Api.GetPresentation().GetSlide(0).GetAllDrawings()[0], 'spin')`,
  );
  // One more effect is added at the end. The text up to the fadeIn effect has to be the same
  // character for character, which would fail if the whole timing were written anew in another
  // form.
  expect(slide!.timing!.source.startsWith(source.slice(0, source.indexOf('presetID="10"')))).toBe(true);
  // Two scripts ran as two actions, so two undos lead back to the slide without timing.
  presentation.Document_Undo();
  presentation.Document_Undo();
  expect(slide!.timing).toBe(null);
});

test('a table is as high as what a script has written in it, and a drawing that goes takes its effects along', () => {
  // The table is measured twice before it stands on the slide, first with nothing written and then
  // with 200 words in one cell. The owners are asked for once before and once after placing, as a
  // cell has to find the same table in both states.
  const script = `
    const slide = Api.GetPresentation().GetSlide(0);
    const [drawing] = slide.GetAllDrawings();
    const main = slide.GetMainSequence();
    main.AddEffect(drawing, 'appear');
    drawing.Delete();
    const table = Api.CreateTable(2, 2);
    const heights = ['', 'word '.repeat(200)].map((text) => {
      table.GetCell(0, 0).GetContent().GetElement(0).AddText(text);
      return table.GetHeight();
    });
    const owners = [false, true].map((isPlaced) => {
      if (isPlaced) slide.AddObject(table);
      return table.GetCell(0, 0).GetParentTable()?.GetInternalId() === table.GetInternalId();
    });
    [main.GetEffectsCount(), heights[0] > 0, heights[1] > heights[0], owners]`;
  // The 0 shows that deleting the drawing also removed its appear effect from the main sequence.
  expect(run(openSlide(box(p('a'))), script)).toEqual([0, true, true, [true, true]]);
});

test('a drawing that goes leaves the animation of what is in groups', () => {
  // The box inside the group gets the id 3, so that the timing below can point to it without
  // meaning the box that stands beside the group.
  const group = `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="9" name="g"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${box(p('b')).replace('id="2"', 'id="3"')}</p:grpSp>`;
  const presentation = openSlide(box(p('a')) + group);
  const [slide] = presentation.Slides;
  // One bare target is enough here: the test asks which drawings the timing refers to, not how
  // they move.
  slide!.timing = new CTiming('<p:timing><p:spTgt spid="3"/></p:timing>');
  run(presentation, 'Api.GetPresentation().GetSlide(0).GetAllDrawings()[0].Delete()');
  // The group is the one drawing left, and the shape inside it is still a target. A deletion that
  // compared targets with the top level of the tree alone would have dropped 3 as well.
  expect([slide!.cSld.spTree.length, slide!.timing?.drawings]).toEqual([1, new Set([3])]);
});

test('a table is as large as a script wants it, on the slide or before it comes there', () => {
  const presentation = openSlide(box(p('a')));
  // One table is added before it is moved and sized, the other after. Both have to end up the
  // same, so scripts are free in the order of these calls.
  const script = `
    const slide = Api.GetPresentation().GetSlide(0);
    const sizeOf = (one) => [one.GetPosX(), one.GetWidth(), one.GetHeight()];
    const tables = [true, false].map((isPlaced) => {
      const table = Api.CreateTable(2, 4);
      if (isPlaced) slide.AddObject(table);
      table.SetPosition(360000, 360000);
      table.SetSize(3000000, 3600000);
      if (!isPlaced) slide.AddObject(table);
      return table;
    });
    tables.map(sizeOf)`;
  expect(run(presentation, script)).toEqual([
    [360000, 3000000, 3600000],
    [360000, 3000000, 3600000],
  ]);
  // The first drawing is the box that the slide was opened with; the tables follow it.
  const frames = presentation.Slides[0]!.cSld.spTree.slice(1) as CGraphicFrame[];
  // The grid is kept in millimetres and a millimetre has 36,000 EMU, so two columns share
  // 3,000,000 as 1,500,000 each. The comparison allows for rounding because the widths are
  // fractions in millimetres.
  expect(frames.map(({ graphicObject }) => graphicObject!.TableGrid.map((width) => width * 36000))).toEqual([
    [expect.closeTo(1500000, 0), expect.closeTo(1500000, 0)],
    [expect.closeTo(1500000, 0), expect.closeTo(1500000, 0)],
  ]);
});

test('slides, themes and places follow their rules', () => {
  // The first box is a body placeholder with the number 3, which matters for the number that the
  // second box is given.
  const presentation = openSlide(box(p('a'), { placeholder: '<p:ph type="body" idx="3"/>' }) + box(p('b')));
  const script = `
    const deck = Api.GetPresentation();
    const slide = deck.GetSlide(0);
    const added = Api.CreateSlide();
    deck.AddSlide(added);
    const second = slide.GetAllDrawings()[1];
    second.SetPlaceholder(Api.CreatePlaceholder('body'));
    const scheme = slide.GetTheme().GetColorScheme();
    scheme.ChangeColor(0, Api.RGB(1, 2, 3));
    const shape = Api.CreateShape('ellipse');
    const early = [shape.GetParent().GetClassType(), shape.Select()];
    slide.AddObject(shape);
    [deck.AddSlide(added), deck.GetSlidesCount(), slide.AddObject(shape), shape.GetWidth(), deck.GetMaster(0).Delete(),
      slide.GetTransition().SetEntryEffect('effectNothing'), slide.GetTransition().SetEntryEffect('effectWipeLeft'),
      slide.GetTransition().GetEntryEffect(), deck.RemoveSlides('a'), deck.RemoveSlides(1), deck.GetSlidesCount(), early]`;
  // In the order of the script: a slide that is already there is refused and the count stays 2, a
  // shape already placed is refused, and its default width is 914,400 EMU, one inch. Deleting the
  // master, an unknown transition and a removal at 'a' are refused too, while the valid calls go
  // through and leave one slide. The last pair shows a new shape that names a slide as its parent
  // but cannot be selected, as it is not placed yet.
  expect(run(presentation, script)).toEqual([
    false,
    2,
    false,
    914_400,
    false,
    false,
    true,
    'effectWipeLeft',
    false,
    true,
    1,
    ['slide', false],
  ]);
  const [slide] = presentation.Slides;
  // The highest number among the body placeholders was 3, so the one without a number got 3 + 1 =
  // 4.
  expect(slide!.cSld.spTree[1]!.getPlaceholderIndex()).toBe('4');
  // The scheme that a script gets from the theme is the live one: changing its first colour
  // changes the theme of the presentation.
  expect(presentation.Get_Theme().themeElements.clrScheme.colors[0]!.color!.RGBA).toMatchObject({ R: 1, G: 2, B: 3 });
});

test('what takes a place on a slide looks as that place does', () => {
  const presentation = openSlide(box(p('a'), { placeholder: '<p:ph type="body" idx="3"/>' }));
  const [place] = presentation.Slides[0]!.cSld.spTree;
  const { x, y, extX, extY } = place!.getFrame();
  // The placeholder is turned so that the test can see the rotation pass to the shape that
  // replaces it.
  place!.setTransformParams(x, y, extX, extY, 1, false, false);
  const script = `
    const [place] = Api.GetPresentation().GetSlide(0).GetAllDrawings();
    place.Fill(Api.CreateSolidFill(1, 2, 3));
    place.ReplacePlaceholder(Api.CreateShape())`;
  expect(run(presentation, script)).toBe(true);
  const [shape, ...others] = presentation.Slides[0]!.cSld.spTree;
  // The new shape took the old one's place instead of joining it, so no other drawing remains.
  // `toMatchObject` compares the named fields, so the height is not part of this check.
  expect([others.length, shape!.isPlaceholder(), shape!.getFrame()]).toMatchObject([0, true, { x, y, extX, rot: 1 }]);
  // The fill was given to the old placeholder and not to the new shape, so it can have come
  // through the merge of the shape properties alone.
  expect(shape!.spPr!.Fill!.fill).toBeInstanceOf(CSolidFill);
});

test('slides go into another presentation as text, with their look and their effects', () => {
  const source = openSlide(box(p('one')) + box(p('two')));
  // The range 0 to 0 is one slide. Its effect points to the second drawing, so the target has to
  // find the right drawing again and not just the first.
  const json = run(
    source,
    `const presentation = Api.GetPresentation();
    const slide = presentation.GetSlide(0);
    slide.GetMainSequence().AddEffect(slide.GetAllDrawings()[1], 'fadeIn');
    slide.GetTransition().SetEntryEffect('effectFade');
    presentation.SlidesToJSON(0, 0, true, true)`,
  );
  // `JSON.stringify` turns the text into a string literal, so its quotes and line breaks survive
  // inside the script.
  const script = `
    const presentation = Api.GetPresentation();
    const [slide, ...others] = Api.FromJSON(${JSON.stringify(json)});
    const isAdded = presentation.AddSlide(slide);
    [isAdded, presentation.AddSlide(slide), others.length, presentation.SlidesToJSON(0, 9), Api.FromJSON('{}'),
      slide.GetAllDrawings().map((drawing) => drawing.GetDocContent().GetText({ ParaSeparator: '' }).trim()),
      slide.GetMainSequence().GetEffect(0).GetShape().GetInternalId() === slide.GetAllDrawings()[1].GetInternalId(), slide.GetTransition().GetEntryEffect()]`;
  const target = openSlide(box(p('own')));
  // The second `AddSlide` of the same slide is refused, a range up to 9 gives undefined because
  // the target has two slides, and an object without slides gives null. The effect has to name the
  // drawing of the new slide by its new id.
  expect(run(target, script)).toEqual([true, false, 0, undefined, null, ['one', 'two'], true, 'effectFade']);
});

test('diagrams go along in parts that can be read, and all layouts of a design where they are asked for', () => {
  const source = openSlide('');
  const [slide] = source.Slides;
  const diagram = createDiagram('Basic_Process', { x: 20, y: 30, width: 150, height: 90 })!;
  slide!.addToSpTreeToPos(0, diagram);
  diagram.recalculate();
  const { Layout: layout } = slide!;
  // A second layout is added to the design, since with a single one the two ways of saving would
  // give the same count.
  layout!.Master!.addToSldLayoutLstToPos(1, layout!.createDuplicate());
  const take =
    'const deck = Api.GetPresentation(); [deck.SlidesToJSON(0, 0, true, true), deck.SlidesToJSON(0, 0, true, true, true)]';
  const given = run(source, take) as string[];
  expect(given[0]).not.toContain('"record"');
  const target = openSlide('');
  const script = (json: string): string =>
    `const [slide] = Api.FromJSON(${JSON.stringify(json)}); Api.GetPresentation().AddSlide(slide); slide.GetLayout().GetMaster().GetAllLayouts().length`;
  // Both texts go into the same target one after the other. The new name keeps the designs already
  // there apart from the one that comes in, so the second round brings its own layouts and does
  // not meet those of the first.
  const counts = given.map((json) => {
    // Designs that are there already stay as they are.
    for (const { Theme } of target.slideMasters) Theme!.name = 'own';
    return run(target, script(json));
  });
  // Without the fifth argument the slide's own layout travels alone; with it both layouts of the
  // master do.
  expect(counts).toEqual([1, 2]);
  const copy = target.Slides[1]!.cSld.spTree[0] as SmartArt;
  copy.recalculate();
  // The copy is recalculated before its shapes are counted, as the original was before it was
  // saved. The count of points in the data model shows that the content came along and not just
  // the drawn shapes.
  expect(copy.spTree.length).toBe(diagram.spTree.length);
  expect(copy.getParts().dataModel!.ptLst!.list.length).toBe(diagram.getParts().dataModel!.ptLst!.list.length);
});

test('links between slides that travel together lead on to them, others go', () => {
  const source = openSlide(box(p('to the second')) + box(p('to the third')));
  // Two slides join the first, so there are three and the links can lead to one that travels and
  // one that stays.
  run(source, 'for (let i = 0; i < 2; i++) Api.GetPresentation().AddSlide(Api.CreateSlide())');
  const [first, ...others] = source.Slides;
  // The first box links to the second slide and the second box to the third.
  for (const [index, other] of others.entries()) {
    const link = new CT_Hyperlink();
    link.id = slideAction + source.linkPlaceOf(other);
    first!.cSld.spTree[index]!.getCNvProps()!.setHlinkClick(link);
  }
  // Slides 0 and 1 travel, so the third slide, where the second link leads, stays behind.
  const json = run(source, 'Api.GetPresentation().SlidesToJSON(0, 1, true, true)');
  const target = openSlide('');
  run(target, `for (const slide of Api.FromJSON(${JSON.stringify(json)})) Api.GetPresentation().AddSlide(slide)`);
  const links = target.Slides[1]!.cSld.spTree.map((drawing) => drawing.getCNvProps()!.hlinkClick?.id ?? null);
  // The target has a slide of its own, so the copies stand at 1 and 2. The link has to name the
  // new place of its slide, and the one whose slide stayed behind is gone.
  expect(links).toEqual([slideAction + target.linkPlaceOf(target.Slides[2]!), null]);
});

test('notes and tips of links are found where they were written', () => {
  // `GetNotesPage` is asked for before any notes exist and gives null; `AddNotesText` then makes
  // the page.
  const script = `
    const slide = Api.GetPresentation().GetSlide(0);
    const before = slide.GetNotesPage();
    slide.AddNotesText('spoken');
    const [shape] = slide.GetAllDrawings();
    const link = shape.GetDocContent().GetElement(0).AddHyperlink('https://example.org/');
    const isTold = link.SetScreenTipText('there');
    [before, slide.GetNotesPage().GetBodyShape().GetDocContent().GetText({ ParaSeparator: '' }).trim(), isTold, shape.SetHyperlink(link)]`;
  const presentation = openSlide(box(p('a')));
  expect(run(presentation, script)).toEqual([null, 'spoken', true, true]);
  // The tip was set on a link in the text and reached the drawing through `SetHyperlink`, which
  // copies address and tip.
  expect(presentation.Slides[0]!.cSld.spTree[0]!.getCNvProps()!.hlinkClick!.tooltip).toBe('there');
});

test('colours of text are those that slides are saved with, and those of a theme lead to no others', () => {
  const presentation = openSlide(box(p('a')));
  // The scheme is built from twelve references to a theme colour, which could not be resolved if
  // they were stored in the theme as they are.
  const script = `
    const slide = Api.GetPresentation().GetSlide(0);
    const paragraph = slide.GetAllDrawings()[0].GetDocContent().GetElement(0);
    paragraph.SetColor(255, 0, 0).SetHighlight('yellow');
    const look = paragraph.GetElement(0).GetTextPr();
    const scheme = Api.CreateThemeColorScheme(Array(12).fill(Api.ThemeColor('accent2')));
    slide.GetTheme().SetColorScheme(scheme);
    [look.GetColor().GetHex(), look.GetHighlight()]`;
  expect(run(presentation, script)).toEqual(['FF0000', 'yellow']);
  const [run1] = presentation.Slides[0]!.cSld.spTree[0]!.getDocContent!()!.GetFirstParagraph()!.Content as ParaRun[];
  const { Color, HighLight, Unifill, HighlightColor } = run1!.Pr;
  // `Unifill` and `HighlightColor` hold the colours and the other two fields stay empty, while the
  // script still reads both colours back through the wrapper.
  expect([Color, HighLight, Boolean(Unifill), Boolean(HighlightColor)]).toEqual([undefined, undefined, true, true]);
  // The reference to accent2 was resolved to plain RGB on the way in. A theme colour that pointed
  // to the theme would lead round in a circle.
  expect(presentation.Get_Theme().themeElements.clrScheme.colors[0]!.color).toBeInstanceOf(CRGBColor);
});

test('links jump within a presentation, and what masters show is grouped there', () => {
  const presentation = openSlide(box(p('a')));
  const script = `
    const deck = Api.GetPresentation();
    const paragraph = deck.GetSlide(0).GetAllDrawings()[0].GetDocContent().GetElement(0);
    const link = paragraph.AddHyperlink('https://example.org/');
    link.SetLink('${jumpAction}nextslide');
    const master = deck.GetMaster(0);
    const shapes = [1, 2, 3].map(() => Api.CreateShape('rect'));
    for (const shape of shapes) master.AddObject(shape);
    const group = master.GroupDrawings(shapes.slice(0, 2));
    [group.GetClassType(), master.GetAllDrawings().map((one) => one.GetClassType()).slice(-2), master.GroupDrawings([group]),
      deck._collectAllObjects('GetAllDrawings').length >= 3, deck._collectAllObjects('constructor')]`;
  // Two of three shapes are grouped, so the master ends with a group and a shape. A group of one
  // drawing is refused with null, and 'constructor' collects nothing although each object has such
  // a property.
  expect(run(presentation, script)).toEqual(['group', ['group', 'shape'], null, true, []]);
  const { Content } = presentation.Slides[0]!.cSld.spTree[0]!.getDocContent!()!.GetFirstParagraph()!;
  expect(Content.find((one): one is ParaHyperlink => one instanceof ParaHyperlink)?.Value).toBe(
    `${jumpAction}nextslide`,
  );
});

test('a text of a slide gets nothing that files of presentations have no place for', () => {
  const script = `
    const text = Api.GetPresentation().GetSlide(0).GetAllDrawings()[0].GetDocContent().GetElement(0);
    [text.InsertInContentControl(1), text.WrapInMailMergeField(), text.GetElement(0).WrapInMailMergeField(), text.GetText()]`;
  // The three wrappings are refused with null or false, and the text has to stay exactly 'a'
  // afterwards.
  expect(run(openSlide(box(p('a'))), script)).toEqual([null, false, false, 'a']);
});
