/*
 * Checks that equations survive the way from their built form to text and back, with and without
 * tracked changes, and that typing and forced line breaks leave them in order. Small helpers put
 * together the markup of equations as strings, openDocument reads it, and the tests work on the
 * document that results. The round trip compares snapshots made by `shown`, which overlook how
 * letters are divided into runs, because conversion may divide them differently. Other tests
 * compare the text, the number of built elements or the runs themselves.
 */
import { beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { edit, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument } from '../../../tests/openedDocument.ts';
import '../../common/index.ts';
import { setCurrentCultureInfo } from '../../common/numbers/index.ts';
import './index.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CMathContent } from './content/CMathContent.ts';
import type { ParaMath } from './ParaMath.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

// Equations as files hold them

const make = (name: string, ...content: string[]): string => `<m:${name}>${content.join('')}</m:${name}>`;
/**
 * properties('rad', { degHide: 1 }) gives a radPr element that holds degHide with the value 1.
 * Whatever is in `more` follows the values.
 */
const properties = (name: string, values: Record<string, string | number>, more = ''): string =>
  make(`${name}Pr`, ...Object.entries(values).map(([key, value]) => `<m:${key} m:val="${value}"/>`), more);
const run = (text: string, look = ''): string => `<m:r>${look}<m:t xml:space="preserve">${text}</m:t></m:r>`;
/**
 * Plain letters get a run around them; markup and an empty string go in as they are. An empty
 * argument therefore has no run at all.
 */
const part = (content: string, name = 'e'): string =>
  make(name, content.startsWith('<') || content === '' ? content : run(content));

/**
 * A colour that differs from the usual one, so that a snapshot shows when the look of an element
 * gets lost on the way.
 */
const red = '<w:rPr><w:color w:val="FF0000"/></w:rPr>';
const change = 'w:id="1" w:author="Ann" w:date="2024-01-02T03:04:05Z"';
/**
 * The type is written even where it is the usual one, and the colour belongs to the fraction
 * itself, not to its letters.
 */
const fraction = (type: string, up = 'a+b', down = 'c d'): string =>
  make('f', properties('f', { type }, make('ctrlPr', red)), part(up, 'num'), part(down, 'den'));
/**
 * Several sections become several arguments of one bracket, with the separator between them.
 */
const bracket = (look: Record<string, string | number>, ...sections: string[]): string =>
  make('d', properties('d', look), ...sections.map((section) => part(section)));
const group = (chr: string, pos: string, vertJc: string): string =>
  make('groupChr', properties('groupChr', { chr, pos, vertJc }), part('a+b'));
/**
 * `show` is on unless it is switched off, so naming it writes 0, while the other names write 1.
 */
const phantom = (...names: string[]): string =>
  make(
    'phant',
    properties('phant', Object.fromEntries(names.map((name) => [name, name === 'show' ? 0 : 1]))),
    part('a'),
  );
const upright = '<m:rPr><m:sty m:val="p"/></m:rPr>';
const columns = ['left', 'right'].map((mcJc) => make('mc', properties('mc', { count: 1, mcJc }))).join('');

/**
 * One equation for each entry, made into a paragraph of its own below. Neighbours inside an entry
 * are there on purpose: they could be drawn into the element beside them when the text is read
 * again.
 */
const equations = [
  ...['bar', 'skw', 'lin', 'noBar'].map((type) => fraction(type)),
  bracket({}, fraction('noBar', 'n', 'k')),
  make('sSup', part(bracket({}, 'a+b')), part('n', 'sup')),
  make('sSub', part('ab'), part('n+1', 'sub')),
  make('sSubSup', properties('sSubSup', { alnScr: 1 }), part('a'), part('i', 'sub'), part('n', 'sup')),
  make('sPre', part('i', 'sub'), part('n', 'sup'), part('a')),
  make('rad', properties('rad', { degHide: 1 }), part('', 'deg'), part(bracket({}, 'x'))),
  make('rad', part('3', 'deg'), part('x+1')),
  make(
    'nary',
    properties('nary', { chr: '∏', limLoc: 'subSup', supHide: 1, grow: 1 }),
    part('i', 'sub'),
    part('', 'sup'),
    part('x'),
  ),
  make('nary', properties('nary', { limLoc: 'undOvr' }), part('0', 'sub'), part('1', 'sup'), part('x dx')),
  bracket({ begChr: '[', endChr: '', sepChr: ';', shp: 'match', grow: 0 }, 'a', 'b'),
  bracket({ begChr: '⟨', endChr: '⟩' }, 'ϕ∣ψ'),
  bracket({ begChr: '|', endChr: '|' }, 'a|b', 'c'),
  make('func', part(run('sin', upright), 'fName'), part('x')),
  // What stands beside an element or around it doesn't come to belong to it.
  make('rad', properties('rad', { degHide: 1 }), part('', 'deg'), part(bracket({ begChr: '{', endChr: '' }, 'x'))),
  bracket({ begChr: '', endChr: ']' }, bracket({}, 'a') + run('b')),
  bracket({}, 'a') + fraction('bar', '2', '3'),
  make('sPre', part(bracket({}, 'i'), 'sub'), part('n', 'sup'), part('a+b')),
  make('limUpp', part('a+b'), part('n', 'lim')),
  make('func', part('abc', 'fName'), part('x+1')),
  make('func', part(make('limLow', part(run('lim', upright)), part('n→∞', 'lim')), 'fName'), part('x+1')),
  make('limLow', part('lim'), part('n', 'lim')),
  make('limUpp', part(group('⏞', 'top', 'bot')), part('n', 'lim')),
  make(
    'm',
    properties('m', { baseJc: 'bot', rSpRule: 3, rSp: 40, cGpRule: 3, cGp: 60, plcHide: 1 }, make('mcs', columns)),
    ...[1, 2].map(() => make('mr', part('a'), part('b'))),
  ),
  make('eqArr', properties('eqArr', { baseJc: 'top', maxDist: 1, rSpRule: 1 }), part('a&amp;=b'), part('c&amp;=d')),
  ...[...'\u0302\u033f\u20d7'].map((chr) => make('acc', properties('acc', { chr }), part('a'))),
  ...['top', 'bot'].map((pos) => make('bar', properties('bar', { pos }), part('a+b'))),
  ...[group('⏟', 'bot', 'top'), group('→', 'top', 'top'), group('→', 'top', 'bot')],
  make('borderBox', properties('borderBox', { hideTop: 1, strikeBLTR: 1 }), part('a')),
  make('box', properties('box', { opEmu: 1, noBreak: 1, diff: 1 }), part('==')),
  ...[phantom('show'), phantom('show', 'zeroAsc', 'transp'), phantom('zeroAsc', 'zeroDesc'), phantom('zeroWid')],
  make('f', make('num', '<m:argPr><m:argSz m:val="-1"/></m:argPr>', run('1')), part('2', 'den')),
  make('f', make('fPr', `<m:ctrlPr><w:ins ${change}><w:rPr/></w:ins></m:ctrlPr>`), part('1', 'num'), part('2', 'den')),
  // What follows an element, or its name, may be missing.
  make('func', part(run('cos', upright), 'fName'), part('')) + run('a'),
  make('func', part('', 'fName'), part('a')),
  run('x') + make('limLow', part('b'), part('n', 'lim')),
  make('eqArr', ...['a', '', ''].map((row) => part(row))),
  run('n!') + fraction('bar'),
  make('sSup', part('x'), part('2n', 'sup')) + run(']a'),
  // Numbers end where they did.
  ...['1,', '3.'].map((text) => run(text) + fraction('bar', '2', '3')),
  ...[',5', '.5'].map((text) => make('sSub', part('x'), part('1', 'sub')) + run(text)),
  fraction('bar', '1', '2') + run(',5'),
  // Letters stay letters, whatever they look like.
  run('if a/b', '<m:rPr><m:nor/></m:rPr>') + fraction('bar'),
  run('a/b', '<m:rPr><m:lit/></m:rPr>'),
  ...['x  dx', 'a_b^c/d', 'a┬b', 'f(x)', '{a}', 'sin x', '"q"', '■▭□', '√2', 'x′', '50%#$~', 'cos\u2061a'].map((text) =>
    run(text),
  ),
  run('x', `<m:rPr><m:scr m:val="fraktur"/><m:sty m:val="b"/><m:brk m:alnAt="2"/></m:rPr>${red}`),
  `<w:ins ${change}>${run('y')}</w:ins><w:del ${change}>${run('z')}</w:del>`,
];

/** What an argument shows and how, whatever runs it consists of. */
function shown({ Content, ArgSize }: CMathContent): unknown[] {
  // The size of the argument comes first, so a changed size shows even where the letters are the
  // same.
  const items: unknown[] = [ArgSize.value];
  let before = '';
  // Runs of the same look that follow each other are put together: two runs `a` and `b` give the
  // same list as one run `ab`.
  for (const item of Content) {
    const look = item.IsRun() ? item.Pr : item.CtrPrp;
    // What has to survive: the review state, the red part of the colour, and the mathematical
    // properties. For elements, signs that aren't given are filled in, so a missing one equals the
    // usual one that is written out.
    const state = [item.GetReviewType(), look.Color?.r, item.IsRun() ? item.MathPrp : usual(item.Pr.toObject())];
    if (!item.IsRun()) {
      items.push([item.constructor.name, state, item.Content.map(shown)]);
      // Letters before and after an element must not be joined, even if they look alike.
      before = '';
      continue;
    }
    const letters = item.Content.filter((element) => !element.IsPlaceholder());
    // A run with nothing but placeholders doesn't count. It leaves `before` alone, so the runs
    // around it can still be joined.
    if (!letters.length) continue;
    const text = String.fromCodePoint(...letters.map((element) => element.GetCodePoint()));
    const key = JSON.stringify(state);
    // The last item is the text of the run before, as the key and the text are added together. It
    // is taken off and put back longer.
    if (key === before) items.push(`${items.pop()}${text}`);
    else items.push(key, text);
    before = key;
  }
  return items;
}

/** A sign that is not given is the usual one. */
const usual = (own: Record<string, unknown>): object => ({
  ...own,
  chr: own['chr'] ?? ('limLoc' in own ? 0x222b : undefined),
  ...('shp' in own ? { begChr: own['begChr'] ?? 40, endChr: own['endChr'] ?? 41, sepChr: own['sepChr'] ?? 124 } : {}),
});

/**
 * Takes the outermost level only, with a question mark for an element that is still built.
 */
const textOf = ({ Root }: ParaMath): string =>
  Root.Content.map((item) => (item.IsRun() ? item.GetTextOfElement(false).GetText() : '?')).join('');

// Runs over the whole list twice for each form, first without and then with tracked changes, on
// the same document. The second pass starts from what the first has left.
test.each([0, 1])('equations that become text and are built up again are as they were, form %i', (form) => {
  // In German, 1031, the comma is the decimal sign, which matters for entries such as `1,` before
  // a fraction or `,5` behind one. The culture is shared by other tests and so is set back even if
  // this one fails.
  setCurrentCultureInfo(1031);
  onTestFinished(() => void setCurrentCultureInfo(1033));
  const document = openDocument(equations.map((content) => `<w:p>${make('oMath', content)}</w:p>`).join(''));
  const all = document.GetAllParaMaths();
  // Without this, an entry that wasn't read as an equation would go unnoticed.
  expect(all).toHaveLength(equations.length);
  for (const isTracked of [false, true]) {
    document.TrackRevisions = isTracked;
    for (const equation of all) {
      const before = shown(equation.Root);
      edit(
        () => equation.ConvertView(true, form),
        () => shown(equation.Root),
      );
      const text = textOf(equation);
      // As text the equation has only runs at its outermost level; an element left over would make
      // the way back prove less.
      expect(equation.Root.Content.every((item) => item.IsRun())).toBe(true);
      // Turning text into text once more must change nothing, neither the signs nor their number.
      equation.ConvertView(true, form);
      expect(textOf(equation)).toBe(text);
      // The other form is asked for on purpose. The text has to be read in the form in which it
      // was written, which buildUp takes from the content before it looks at the one it is given.
      equation.ConvertView(false, 1 - form);
      // The text is given as the message, so a failure shows which of the many equations it was.
      expect(shown(equation.Root), text).toEqual(before);
    }
  }
});

test('an array is spread over its line where the file says so', () => {
  // Both values are written out, as 0 must be read as well and not just be what comes of a missing
  // property.
  const arrays = [1, 0].map((maxDist) => make('eqArr', properties('eqArr', { maxDist, rSpRule: 1 }), part('a')));
  const document = openDocument(`<w:p>${make('oMath', ...arrays)}</w:p>`);
  // Leaves out the runs around the arrays, so that only the properties of the two elements are
  // compared.
  const made = document.GetAllParaMaths()[0]!.Root.Content.flatMap((item) => (item.IsRun() ? [] : [item.Pr]));
  expect(made).toMatchObject([{ maxDist: 1 }, { maxDist: 0 }]);
});

test('the text goes on behind a marked equation that ends its line', () => {
  // Gives the start and the end of one bookmark, tied by the same id, around the equation.
  const [start, end] = ['Start w:name="sum"', 'End'].map((mark) => `<w:bookmark${mark} w:id="1"/>`);
  const document = openDocument(`<w:p><w:r><w:t>So </w:t></w:r>${start}${make('oMath', run('a=b'))}${end}</w:p>`);
  document.MoveCursorToStartOfDocument();
  document.MoveCursorToEndOfLine();
  document.EnterText('x');
  // The letter typed at the end of the line has to land outside the equation, even though the end
  // of the bookmark stands between the two.
  expect(document.GetAllParaMaths()[0]!.Root.GetTextOfElement().GetText()).toBe('a=b');
});

test.each([0, 1])('a selected part becomes text and is built up again by itself, form %i', (form) => {
  const document = openDocument(`<w:p>${make('oMath', run('a b+') + fraction('noBar', 'b', 'c'))}</w:p>`);
  const [equation] = document.GetAllParaMaths();
  const before = shown(equation!.Root);
  for (const isText of [true, false]) {
    // Selected anew for each direction, since the conversion has exchanged the content that was
    // selected before.
    document.SelectAll();
    // On the way back the other form is passed, as in the test of whole equations.
    equation!.ConvertViewBySelection(isText, isText ? form : 1 - form);
  }
  expect(shown(equation!.Root)).toEqual(before);
});

// The letters that stay must be read as if the removed ones were gone: of `a[+b]/c`, accepting the
// changes leaves the fraction a/c, while rejecting them brings back a+b/c. The removed signs are
// an operator, an opening bracket and a denominator.
test.each([
  ['a', '+b', '/c', 'a/c'],
  ['√', '(', 'x+1', '√x+1'],
  ['a/', 'b', 'c', 'a/c'],
])('signs that were removed hold nothing together: %s[%s]%s', (before, removed, behind, expected) => {
  const text = `${run(before)}<w:del ${change}>${run(removed)}</w:del>${run(behind)}`;
  // Accepting and rejecting both use up the changes, so each gets a document of its own with the
  // same text.
  const [accepted, rejected] = [true, false].map((isAccepted) => {
    const document = openDocument(`<w:p>${make('oMath', text)}</w:p>`);
    document.GetAllParaMaths()[0]!.ConvertView(false, 0);
    if (isAccepted) document.AcceptAllRevisionChanges(true);
    else document.RejectAllRevisionChanges(true);
    return document.GetAllParaMaths()[0]!.Root.GetTextOfElement().GetText();
  });
  // Rejecting has to give the text letter for letter, so nothing that was built may remain.
  expect([accepted, rejected]).toEqual([expected, before + removed + behind]);
});

// The last value is how many elements are built at the end. In the first case the text stays text,
// as b would be taken into the fraction; in the second the exponent 3 holds with or without the
// removed 2, so it is built.
test.each([
  ['a', '+b', '/c ', 'a/c ', 0],
  ['x^', '2', '3 ', 'x^3', 1],
])('nor while somebody types: %s[%s]%s', (before, removed, typed, expected, built) => {
  const text = `${run(before)}<w:del ${change}>${run(removed)}</w:del>`;
  const document = openDocument(`<w:p>${make('oMath', text)}</w:p>`);
  const [equation] = document.GetAllParaMaths();
  equation!.Root.MoveCursorToEndPos();
  const [paragraph] = document.GetAllParagraphs({ All: true });
  // The cursor has to be set on both levels: inside the equation, and in the paragraph on the
  // equation as the current item. Otherwise the letters would go elsewhere.
  paragraph!.CurPos.ContentPos = paragraph!.Content.indexOf(equation!);
  // One letter at a time, as building happens while somebody types and the space at the end sets
  // it off.
  for (const letter of typed) document.EnterText(letter);
  document.AcceptAllRevisionChanges(true);
  // Fetched again after the changes are accepted, so that the check reads what the document holds
  // now.
  const { Root } = document.GetAllParaMaths()[0]!;
  expect([Root.GetTextOfElement().GetText(), Root.Content.filter((item) => !item.IsRun()).length]).toEqual([
    expected,
    built,
  ]);
});

test('a text that somebody has changed is read as it stands', () => {
  const document = openDocument(`<w:p>${make('oMath', run('a+') + fraction('skw', 'b', 'c'))}</w:p>`);
  const [equation] = document.GetAllParaMaths();
  equation!.ConvertView(true, 0);
  const [first] = equation!.Root.Content;
  // Position 2 is behind `a+`, so the text becomes a+d/e+ followed by the old fraction.
  if (first?.IsRun()) first.AddText('d/e+', 2);
  equation!.ConvertView(false, 0);
  expect(equation!.GetSelectedText(true)).toBe('a+d/e+b⁄c');
  // The new text has become a fraction, and the skewed one is there again beside it.
  expect(equation!.Root.Content.filter((item) => !item.IsRun())).toHaveLength(2);
});

test('a line that somebody has ended at an operator stays the only one while the equation is formatted and written', () => {
  const text = fraction('bar', 'a', 'b') + run('=c+d', '<m:rPr><m:brk/></m:rPr>');
  const document = openDocument(`<w:p><m:oMathPara>${make('oMath', text)}</m:oMathPara></w:p>`);
  const paragraph = document.Content[0] as Paragraph;
  // An equation is told from the other items of the paragraph by its Root.
  const { Root } = paragraph.Content.find((item) => 'Root' in item) as unknown as ParaMath;
  const broken = Root.Content.at(-1) as ParaRun;
  broken.State.ContentPos = 0;
  broken.SetThisElementCurrentInParagraph();
  document.EnterText('x');
  // Split_Run hands back the rest, here `+d`, which has to be put into the content by the caller.
  // The part split off must not take the forced break with it.
  Root.AddToContent(Root.Content.length, broken.Split_Run(2));
  document.RecalculateAllAtOnce(true);
  const breaks = Root.Content.map((item) => item.IsRun() && item.Is_StartForcedBreakOperator());
  // Only the run with the equals sign may start a line by force, so there are two lines and not
  // three. The letter typed before it stands in a run without the break.
  expect([paragraph.Lines.length, breaks]).toEqual([2, [false, false, false, true, false]]);
});

test('a line that ends before an operator does so there alone, whatever is written before that', () => {
  const text = run('a') + run('=c', '<m:rPr><m:brk/></m:rPr>');
  const document = openDocument(`<w:p><m:oMathPara>${make('oMath', text)}</m:oMathPara></w:p>`);
  const { Root } = (document.Content[0] as Paragraph).Content.find((item) => 'Root' in item) as unknown as ParaMath;
  const before = Root.Content.at(-1) as ParaRun;
  // Split at 0, the run gives away all it holds and stays behind empty, in front of the new one.
  Root.AddToContent(Root.Content.length, before.Split_Run(0));
  before.SetThisElementCurrentInParagraph();
  document.EnterText('+');
  // The break has gone with the equals sign; the emptied run, which now holds the plus, must not
  // start a line as well.
  expect(Root.Content.map((item) => item.IsRun() && item.Is_StartForcedBreakOperator())).toEqual([false, false, true]);
});

test('what is typed into upright text of an equation stands upright, also while changes are tracked', () => {
  const document = openDocument(`<w:p>${make('oMath', run('text', '<m:rPr><m:nor/></m:rPr>'))}</w:p>`);
  const { Root } = (document.Content[0] as Paragraph).Content.find((item) => 'Root' in item) as unknown as ParaMath;
  const text = Root.Content.find((item) => item.IsRun() && item.Content.length > 0) as ParaRun;
  // The middle of `text`, so that the run has to be divided around what is typed.
  text.State.ContentPos = 2;
  text.SetThisElementCurrentInParagraph();
  document.SetLocalTrackRevisions(true);
  document.EnterText('x');
  const runs = Root.Content.filter((item): item is ParaRun => item.IsRun() && item.Content.length > 0);
  // Tracking puts the x into a run of its own between `te` and `xt`, and that new run has to be
  // upright like the two halves.
  expect(runs.map((one) => [one.Content.length, one.IsNormalText()])).toEqual([
    [2, true],
    [1, true],
    [2, true],
  ]);
});
