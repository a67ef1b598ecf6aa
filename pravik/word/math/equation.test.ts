/*
 * Exercises equations inside documents: typing and cursor keys, menu commands, tracked changes,
 * conversion from and to linear text and LaTeX, and layout and drawing. An equation is built from
 * linear text, put into a document or a bare text flow, changed, and then read back. Editing tests
 * flatten the tree of items into a string with marks for cursor and selection, so one comparison
 * covers structure and position. Layout tests read positions and widths that exist only after a
 * layout pass, so they lay out again after changing content; drawing tests record the calls that
 * reach a fake graphics object.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { documentOf, edit, paragraphs, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { TextFlow } from '../../../tests/textFlow.ts';
import { inline, shape } from '../../../tests/wordDrawings.ts';
import './index.ts';
import {
  LINEAR_FRACTION,
  MCJC_CENTER,
  MCJC_LEFT,
  STY_BI,
  STY_BOLD,
  STY_ITALIC,
  STY_PLAIN,
} from '../../common/base/codes/equations.ts';
import { break_Line } from '../../common/base/codes/paraItems.ts';
import {
  align_Right,
  reviewtype_Add,
  reviewtype_Common,
  reviewtype_Remove,
} from '../../common/base/codes/textFormatting.ts';
import { setEditor } from '../../common/base/globals.ts';
import type { EditorApi } from '../../common/base/services.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { MathPr } from '../../common/formatting/MathPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CHyperlinkProperty } from '../../common/interaction/CHyperlinkProperty.ts';
import type { EditorKeyEvent } from '../../common/view/input/types.ts';
import type { CDocument } from '../document/CDocument.ts';
import { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CRunBreak } from '../run/elements/CRunBreak.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CMathText } from './characters/CMathText.ts';
import { CMathBreak } from './characters/CMPrp.ts';
import type { CMathContent } from './content/CMathContent.ts';
import type { CMathBase } from './elements/CMathBase.ts';
import { CAccent } from './elements/characters.ts';
import type { CDelimiter } from './elements/delimiters.ts';
import type { CMathMatrix } from './elements/matrices.ts';
import { mathTemplate, mathTypes } from './equationTemplates.ts';
import { mathSettingsOf } from './mathSettings.ts';
import { CMathMenuBase } from './menu/CMathMenuBase.ts';
import { CMathMenuSettings } from './menu/CMathMenuSettings.ts';
import { CMathMenuDelimiter, CMathMenuFraction, CMathMenuMatrix, CMathMenuScript } from './menu/elementMenus.ts';
import {
  c_oKweMathInterfaceFraction,
  c_oKweMathInterfaceMatrixColumnAlign,
  c_oKweMathInterfaceScript,
  c_oMathMenuAction,
} from './menu/mathInterface.ts';
import { ParaMath } from './ParaMath.ts';

// Layout measures letters, so the fonts must be in place before the first test; once is enough for
// the whole run, unlike the history below, which is set up before each test.
beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * An equation that belongs to no document yet; callers insert it at the cursor or into a paragraph
 * themselves.
 */
function equationOf(text: string): ParaMath {
  const equation = new ParaMath();
  // With no text the parser is skipped and the root is only put in order, which gives the empty
  // equation that tests type into. An equation emptied by Backspace shows as `{_}`.
  if (text) equation.ConvertFromUnicodeMath(text);
  else equation.Root.Correct_Content(true);
  return equation;
}

// Editing

/** Items as `Fraction(a, b)`, with `^` at the cursor or brackets around what is selected. */
function shown(items: readonly CParagraphContentBase[], path: readonly number[]): string {
  // The path leads one level down per step. With [1, 1, 1, 0, 1] and an equation as second item,
  // the second item in that equation is taken, then its second argument, then the first run there,
  // and the mark goes behind that run's first letter: `{Fraction(a, b^)}`.
  return items
    .map((item, index) => {
      // Items off the path get an empty one, so nothing inside them is marked as the cursor's
      // place.
      const here = path[0] === index ? path.slice(1) : [];
      if (!item.IsRun()) {
        const { Content } = item as CMathBase | ParaMath;
        // An equation holds its items directly, so the path goes on with an item index. Other
        // elements hold arguments, and there the path names the argument first.
        if (item instanceof ParaMath) return `{${shown(Content, here)}}`;
        const args = (Content as CMathContent[]).map((one, at) =>
          shown(one.Content, here[0] === at ? here.slice(1) : []),
        );
        // The name comes from the class without its first letter, so CAccent would read `Accent`.
        // Renaming an element class therefore changes the expected strings of these tests.
        return `${item.constructor.name.slice(1)}(${args.join(', ')})`;
      }
      // Each element gives one string character, so positions in the run serve as positions in the
      // string; this holds for code points up to 0xFFFF. The end of the paragraph is left out, as
      // it has no letter to show.
      const text = item.Content.filter((element) => !element.IsParaEnd())
        .map((element) => (element.IsPlaceholder() ? '_' : String.fromCodePoint(element.GetCodePoint())))
        .join('');
      const { Use } = item.Selection;
      // Without a selection the start is the cursor's offset in this run, or -1 when the cursor is
      // elsewhere. The end is then -1 and plays no part.
      const [start, end] = Use ? item.selectedRange() : [here[0] ?? -1, -1];
      // A run that is in use for a selection but has nothing selected falls through to the next
      // line, which prints it plain: neither brackets nor a cursor mark.
      if (Use && end > start) return `${text.slice(0, start)}[${text.slice(start, end)}]${text.slice(end)}`;
      return !Use && start >= 0 ? `${text.slice(0, start)}^${text.slice(start)}` : text;
    })
    .join('');
}

/**
 * Paragraphs are joined by `/`, so a split paragraph is visible as such. Selection brackets can
 * show in several of them, the cursor mark just in the current one.
 */
const stateOf = (document: CDocument): string =>
  paragraphs(document)
    .map((paragraph, index) => {
      // Only the first Depth entries of Data belong to the position, so the rest is cut off before
      // the path is used.
      const path = paragraph.Get_ParaContentPos();
      return shown(paragraph.Content, index === document.CurPos.ContentPos ? path.Data.slice(0, path.Depth) : []);
    })
    .join('/');

/**
 * One symbol for each command, so a row of a table can spell a whole sequence. The first flag of
 * the cursor moves extends the selection, the second goes by words; the last flag of the forward
 * removal makes it take a word.
 */
const keys: Readonly<Record<string, (document: CDocument) => void>> = {
  '↑': (document) => document.MoveCursorUp(),
  '↓': (document) => document.MoveCursorDown(),
  '⇤': (document) => document.MoveCursorToStartOfLine(),
  '⇥': (document) => document.MoveCursorToEndOfLine(),
  '←': (document) => document.MoveCursorLeft(),
  '→': (document) => document.MoveCursorRight(),
  '⇐': (document) => document.MoveCursorLeft(true),
  '↞': (document) => document.MoveCursorLeft(false, true),
  '↠': (document) => document.MoveCursorRight(false, true),
  '⌫': (document) => document.Remove(-1),
  '⌦': (document) => document.Remove(1, false, false, false, true),
  '⏎': (document) => void document.AddNewParagraph(),
};

function press(document: CDocument, steps: string): void {
  // The loop goes by code points. What is no key is typed as text, a space included, and that
  // matters: a space after `a/b` is what turns the typed letters into a fraction.
  for (const step of steps) {
    if (keys[step]) keys[step](document);
    else document.EnterText(step);
  }
}

// The cursor starts at the end of the inserted equation, and each place inside an element counts
// as a step. In `a/b` five steps to the left lead behind b, before b, behind a, before a, and
// before the fraction; the sixth leaves the equation. Deleting an element from outside first
// selects it, shown by brackets around its arguments, and the next key removes or replaces it.
test.each([
  ['', 'a/b ', 'ab{Fraction(a, b)^}cd'],
  ['', 'x^2 +√y ', 'ab{Degree(x, 2)+Radical(_, y)^}cd'],
  ['a/b+c', '←←←', 'ab{Fraction(a, b^)+c}cd'],
  ['a/b', '←←←←←', 'ab{^Fraction(a, b)}cd'],
  ['a/b', '←←←←←←', 'ab^{Fraction(a, b)}cd'],
  ['√x', '→', 'ab{Radical(_, x)}^cd'],
  ['a/b', '←⌫⌫', 'ab{Fraction([a], [_])}cd'],
  ['a/b+c', '⌫⌫⌫⌫', 'ab{_^}cd'],
  ['c+√x', '⌫2', 'ab{c+2^}cd'],
  ['√x+a/b', '→⇐⇐⇐2', 'ab{2^}cd'],
  ['', '⌫', 'ab^cd'],
  ['(abc)/d', '←←←⇐⇐z', 'ab{Fraction(az^, d)}cd'],
  ['a/b+c', '→⇐⇐⇐z', 'ab{z^}cd'],
  ['xy+12=a/b', '↞↞↞↞↞↞', 'ab{xy+12^=Fraction(a, b)}cd'],
  ['xy+12=a/b', '↞↞↞↞↞↞↞↞↞↠↠', 'ab{xy+^12=Fraction(a, b)}cd'],
  ['a/b', '→→↞↞', 'ab^{Fraction(a, b)}cd'],
  ['a/b', '→↞↞⌦', '^{Fraction(a, b)}cd'],
  ['xy+12=a/b', '↞↞↞↞↞↞⌦⌦', 'ab{xy+12Fraction([a], [b])}cd'],
  ['a/b', '←⏎x', 'ab{Fraction(a, EqArray(b, x^))}cd'],
  ['a/b', '←⏎⌫x', 'ab{Fraction(a, EqArray(bx^))}cd'],
  ['a+b', '←⏎', 'ab{a+}/{^b}cd'],
  ['■(a@b)', '←⏎c', 'ab{MathMatrix(a, bc^)}cd'],
  ['', 'sin x+', 'ab{MathFunc(sin, x+^)}cd'],
  ['', '∑ x', 'ab{Nary(_, _, x^)}cd'],
  ['', '(sin x)/2 ', 'ab{Fraction(MathFunc(sin, x), 2)^}cd'],
  ['', '(1+∑_i sin x_i)/n ', 'ab{Fraction(1+Nary(i, _, MathFunc(sin, Degree(x, i))), n)^}cd'],
  ['+y', '←←(a/b)/c ', 'ab{Fraction(Fraction(a, b), c)^+y}cd'],
  ['+y', '←←lim┬(n->0) c', 'ab{MathFunc(Limit(lim, n→0), c^)+y}cd'],
  ['+y', '←←(a/b) c', 'ab{Delimiter(Fraction(a, b))c^+y}cd'],
])('in %s the keys %s lead to %s', (text, steps, expected) => {
  const document = documentOf('ab^cd');
  document.AddToParagraph(equationOf(text));
  // What is compared as content must not depend on the cursor or the selection, so the path is
  // empty here and the brackets are stripped where this is handed on.
  const texts = (): string =>
    paragraphs(document)
      .map(({ Content }) => shown(Content, []))
      .join('/');
  let state = '';
  edit(
    () => {
      // One action encloses the whole sequence of keys, so that it counts as a single change
      // however many keys a row has.
      document.StartAction(0);
      press(document, steps);
      // Taken within the change, right after the last key, because the cursor and selection wanted
      // here are those the keys left and not those after whatever `edit` does next.
      state = stateOf(document);
      document.FinalizeAction();
    },
    () => texts().replaceAll(/[[\]]/g, ''),
  );
  expect(state).toBe(expected);
});

// Home and End work on the part with the cursor first and go outward when pressed again. From the
// start of `(a+b)/c+x^2` three steps to the right stand between + and b; then End goes behind b,
// next behind the whole equation, and the third time behind `cd`.
test.each([
  ['(a+b)/c+x^2', '⇤', 'ab{^Fraction(a+b, c)+Degree(x, 2)}cd'],
  ['(a+b)/c+x^2', '⇤→→→⇥', 'ab{Fraction(a+b^, c)+Degree(x, 2)}cd'],
  ['(a+b)/c+x^2', '⇤→→→⇥⇥', 'ab{Fraction(a+b, c)+Degree(x, 2)^}cd'],
  ['(a+b)/c+x^2', '⇤→→→⇥⇥⇥', 'ab{Fraction(a+b, c)+Degree(x, 2)}cd^'],
  ['a/b', '⇤→↓', 'ab{Fraction(a, ^b)}cd'],
  ['■(a@b@c)', '⇤→↓↓↑', 'ab{MathMatrix(a, ^b, c)}cd'],
])('in %s the keys %s lead from part to part: %s', (text, steps, expected) => {
  const document = documentOf('ab^cd');
  document.AddToParagraph(equationOf(text));
  // Lines and the places above and below each other are known only from a layout, so it has to
  // come before the keys.
  document.RecalculateAllAtOnce(true);
  press(document, steps);
  expect(stateOf(document)).toBe(expected);
});

test.each([
  ['ab^', '←←←←⇥', 'ab{a=b}^'],
  ['ab^', '⇥⇥', 'ab{a=b}^'],
  ['^ab', '→→→⇤', '^{a=b}ab'],
  ['^', '←⇥⇥', '{a=b^}'],
])(
  'at an edge of the line of %s, the keys %s lead beside an equation that stands in the text: %s',
  (text, steps, expected) => {
    // Beside text, the ends of a line lie outside the equation. From `a=b^` four steps to the left
    // arrive before the equation, and End then goes past it instead of into it. An equation alone
    // in its paragraph is different: there the cursor stays inside, behind b.
    const document = documentOf(text);
    document.AddToParagraph(equationOf('a=b'));
    document.RecalculateAllAtOnce(true);
    press(document, steps);
    expect(stateOf(document)).toBe(expected);
    // The click below goes to the end of the line, while this row expects the cursor at its start.
    if (text === '^ab') return;
    // An x far to the right of these short lines has to lead to the same place as the End key.
    document.MoveCursorToXY(500, 0, false);
    expect(stateOf(document)).toBe(expected);
  },
);

test('the number behind an equation of its own stands at the end of the line', () => {
  // Types Enter behind an equation with a number and returns the state together with the equation,
  // whose measures are needed later.
  const type = (text: string): [string, ParaMath] => {
    const document = documentOf(text);
    const equation = equationOf('a=b#(1)');
    document.AddToParagraph(equation);
    document.RecalculateAllAtOnce(true);
    press(document, '⏎');
    // Enter has rebuilt the content, so the positions read below need another layout.
    document.RecalculateAllAtOnce(true);
    return [stateOf(document), equation];
  };
  // Between letters Enter merely splits the paragraph, as it does elsewhere; the number is moved
  // only if the equation stands alone.
  expect(type('ab^cd')[0]).toContain('/');
  const [state, equation] = type('^');
  expect(state).toBe('{EqArray(a=b#Delimiter(1))^}');
  // The first item that is no run is the array made by Enter, and its first argument is the row
  // with the number.
  const row = (equation.Root.Content.find((item) => !item.IsRun()) as CMathBase).Content[0]!;
  const { equation: width, number } = row.partsAtNumber()!;
  // The row reaches to the end of the line, while the part before the number is centred by itself.
  // With a line of 100 and an equation 20 wide, the row would start at 40 and be 60 wide: 40 + 60
  // = 100 and 40 + 20 / 2 = 50.
  expect(row.pos.x + row.size.width).toBeCloseTo(equation.lineWidth, 1);
  expect(row.pos.x + width / 2).toBeCloseTo(equation.lineWidth / 2, 1);
  expect(number).toBeGreaterThan(1);
});

test('formatting the selection goes to letters and signs, and boldness is an alphabet of its own', () => {
  const document = documentOf('ab^cd');
  const equation = equationOf('x+a/b');
  document.AddToParagraph(equation);
  document.SelectAll();
  document.AddToParagraph(new ParaTextPr({ Bold: true, Color: new CDocumentColor(255, 0, 0) }));
  // The root holds three items: the run `x+`, the fraction, and an empty run behind it, which
  // takes the formatting as well so that text typed there matches.
  const [run, fraction, empty] = equation.Root.Content as [ParaRun, CMathBase, ParaRun];
  const inner = fraction.Content[0]!.Content[0] as ParaRun;
  // CtrPrp is the formatting of the fraction itself, apart from that of the letters in it, so it
  // has to be checked separately.
  const colored = [run.Pr, fraction.CtrPrp, inner.Pr, empty.Pr].map(({ Color }) => Color?.r);
  expect([run.MathPrp.sty, ...colored]).toEqual([STY_BI, 255, 255, 255, 255]);
  const font = run.Pr.RFonts.Ascii?.Name;
  // The font of the letters belongs to the equation and must not be reported as something chosen
  // directly. For the same reason clearing the formatting below removes the colour but keeps the
  // font.
  expect(document.getSelectedParagraphs()[0]!.GetDirectTextPr()!.RFonts.Is_Empty()).toBe(true);
  document.ClearFormatting();
  expect([run.Pr.Color, run.Pr.RFonts.Ascii?.Name]).toEqual([undefined, font]);
});

test('a part of an equation becomes no link', () => {
  const document = documentOf('^');
  document.AddToParagraph(equationOf('a+b'));
  // From behind b one step goes before b, and the second, which selects, takes in the `+`.
  document.MoveCursorLeft();
  document.MoveCursorLeft(true);
  expect(document.GetSelectedText(false)).toBe('+');
  const settings = new CHyperlinkProperty();
  settings.put_Value('https://a.example');
  // Null tells the caller that no link was made; the text is read afterwards to show that nothing
  // was lost in the attempt.
  expect(paragraphs(document)[0]!.AddHyperlink(settings)).toBeNull();
  expect(paragraphs(document)[0]!.GetText({ ParaSeparator: '' })).toBe('a+b');
});

// Selected text moves into the equation as long as it lies in one paragraph, and a selected
// paragraph end stays outside. If the selection has text of two paragraphs, nothing is moved: the
// text stays and an empty equation goes to the end of the selection, as in `abcd/gh{_}ef`.
test.each([
  ['ab[cd/]ef', 'ab{cd}/ef'],
  ['[/]cd', '{_}/cd'],
  ['ab[cd/gh]ef', 'abcd/gh{_}ef'],
])('an equation in the place of %s leaves the ends of paragraphs and all text: %s', (source, after) => {
  const document = documentOf(source);
  const add = (): void => document.AddParaMath();
  const read = (): string =>
    paragraphs(document)
      .map(({ Content }) => shown(Content, []).replaceAll(/[[\]]/g, ''))
      .join('/');
  expect(edit(add, read)).toBe(after);
});

// Templates come in groups, so they are flattened before the one with the wanted text is looked
// up.
test('an equation is asked for at the cursor, and written in the place of the prompt', () => {
  const type = mathTypes()
    .flatMap(({ types }) => types)
    .find((one) => mathTemplate(one) === '√⬚');
  const [typed, chosen] = [documentOf('ab^cd'), documentOf('ab^cd')];
  for (const document of [typed, chosen]) {
    document.AddParaMath();
    // Inserting without a template leaves a prompt in a control. Both ways of filling it are
    // tried: typing, and choosing a template while it still stands.
    expect(document.getCurrentControl()?.IsPlaceHolder()).toBe(true);
  }
  typed.EnterText('x/2 ');
  chosen.AddParaMath(type);
  // A radical has its degree first and its base second, so the cursor behind the second `_` is in
  // the base.
  expect([stateOf(typed), stateOf(chosen)]).toEqual(['ab{Fraction(x, 2)^}cd', 'ab{Radical(_, _^)}cd']);
});

test('a drawing that somebody puts on an equation stands behind it', () => {
  const document = documentOf('ab^cd');
  document.AddParaMath();
  document.EnterText('x');
  const Paragraph = document.GetCurrentParagraph()!;
  // The position handed over lies inside the equation, which cannot hold the drawing; it has to
  // end up in a run directly behind.
  inline(shape('rect', 10, 10)).AddToDocument({ Paragraph, ContentPos: Paragraph.Get_ParaContentPos() });
  const at = Paragraph.Content.findIndex((item) => item instanceof ParaMath);
  expect((Paragraph.Content[at + 1] as ParaRun).Content.map((element) => element.IsDrawing())).toEqual([true]);
  // The pattern leaves open what the drawing itself contributes to the text, but x must still
  // precede it and `cd` must still end the paragraph.
  expect(Paragraph.GetText({ ParaSeparator: '' })).toMatch(/^abx.*cd$/);
});

test('a number that is typed behind an equation goes to the end of the line with Enter', () => {
  const document = documentOf('^');
  document.AddParaMath();
  press(document, 'a=b#(1)⏎');
  // Loose on purpose: the number may have stayed as letters or become a bracket element. What
  // counts is that the row is now in an array and the cursor behind it.
  expect(stateOf(document)).toMatch(/^\{EqArray\(a=b#.*1.*\)\^\}$/);
});

test('quoted text in an equation stands upright, and ends with its quotes', () => {
  const document = documentOf('^');
  document.AddParaMath();
  press(document, '"v" =x');
  const { Content } = document.GetCurrentMath()!.Root;
  const looks = Content.map((item) => {
    const run = item as ParaRun;
    // An unset Italic counts as upright. The first run shows `v` alone: the quotes mark where
    // upright text starts and ends and are not kept as letters.
    return [shown([run], []), run.IsNormalText(), run.Pr.Italic ?? false];
  });
  expect(looks).toEqual([
    ['v', true, false],
    ['=x', false, false],
  ]);
});

test('text goes on in its own font behind an equation', () => {
  const document = documentOf('^');
  document.AddParaMath();
  press(document, 'x=1⏎so');
  const run = document.GetCurrentParagraph(true)!.getCurrentRun()!;
  // Undefined means that nothing was set on the run, so neither the font nor the slant of the
  // equation has been carried into the new paragraph.
  expect([run.GetText(), run.Pr.RFonts.Ascii, run.Pr.Italic]).toEqual(['so', undefined, undefined]);
});

test('an equation looks as the text around it, and so does the text behind it', () => {
  const document = documentOf('[ab]');
  document.AddToParagraph(new ParaTextPr({ FontSize: 20 }));
  document.MoveCursorToEndPos();
  document.AddParaMath();
  press(document, '(sin x)/a->b ');
  const sizes = new Set<number | undefined>();
  document.GetCurrentMath()!.Root.CheckRunContent((run) => {
    // Empty runs are skipped, as they show no letters. The set keeps different sizes once, so a
    // single 20 proves that runs inside the fraction and the function agree with those outside.
    if (run.Content.length) sizes.add(run.Pr.FontSize);
    return false;
  });
  expect([...sizes]).toEqual([20]);
  // The arrows lead out of the equation, so that c is typed into the text behind it.
  press(document, '→→c');
  expect(document.GetCurrentParagraph(true)!.getCurrentRun()!.Pr.FontSize).toBe(20);
});

test('a template takes in what is selected of an equation as it stands', () => {
  const document = documentOf('^');
  document.AddParaMath();
  document.EnterText('a/b ');
  document.GetCurrentMath()!.Root.SelectAll(1);
  document.GetCurrentMath()!.SelectThisElement();
  const type = mathTypes().flatMap(({ types }) => types);
  document.AddParaMath(type.find((one) => mathTemplate(one) === '√⬚'));
  // The fraction is taken over as an element into the base of the radical, not turned back into
  // its linear text, and the cursor stands behind it.
  expect(stateOf(document)).toBe('{Radical(_, Fraction(a, b)^)}');
});

test('commands of the document insert equations, change their elements and turn them into text and back', () => {
  const document = documentOf('ab[cd]ef');
  document.AddParaMath();
  document.EnterText('/2 ');
  expect(stateOf(document)).toBe('ab{Fraction(cd, 2)^}ef');
  // The step to the left enters the denominator. Properties of the menu go to the element around
  // the cursor, so without it the fraction would not be the one addressed.
  document.MoveCursorLeft();
  const properties = new CMathMenuFraction();
  properties.FractionType = c_oKweMathInterfaceFraction.Linear;
  document.Set_MathProps(properties);
  const [equation] = document.GetAllParaMaths();
  // The fraction has index 1 because an empty run precedes it in the root.
  expect((equation!.Root.Content[1] as CMathBase).Pr).toMatchObject({ type: LINEAR_FRACTION });
  document.ConvertMathView(true);
  // A linear fraction is written with the sign U+2215 and not the ordinary slash, which tells the
  // two kinds apart in linear text.
  expect(shown(equation!.Root.Content, [])).toBe('cd∕2');
  document.ConvertAllMathView(false);
  expect(shown(equation!.Root.Content, [])).toBe('Fraction(cd, 2)');
  document.AddMathML('<math><msqrt><mi>x</mi></msqrt></math>');
  // The radical has joined the equation at the cursor; no second equation was made beside it.
  expect(shown(equation!.Root.Content, [])).toBe('Fraction(cd, 2)Radical(_, x)');
});

// Selected text goes into the template first and typing continues behind it, as in `Radical(_,
// cdx^)`. Otherwise typing goes to the first open place. The last template has no open place at
// all, so x lands behind the finished equation.
test.each([
  ['ab^cd', '⬚/⬚', 'ab{Fraction(x^, _)}cd'],
  ['ab[cd]ef', '√⬚', 'ab{Radical(_, cdx^)}ef'],
  ['ab^cd', '(⬚¦⬚)', 'ab{Delimiter(Fraction(x^, _))}cd'],
  ['ab^cd', 'a^2+b^2=c^2', 'ab{Degree(a, 2)+Degree(b, 2)=Degree(c, 2)x^}cd'],
])('in %s the template %s takes what is selected, and what is typed next', (text, template, expected) => {
  const document = documentOf(text);
  const type = mathTypes()
    .flatMap(({ types }) => types)
    .find((one) => mathTemplate(one) === template);
  document.AddParaMath(type);
  document.EnterText('x');
  expect(stateOf(document)).toBe(expected);
  // A row with an open place left goes on: the template is inserted a second time, into the first,
  // and y must land within the same equation. The row without one ends here.
  if (!expected.includes('_')) return;
  document.AddParaMath(type);
  document.EnterText('y');
  expect(stateOf(document)).toMatch(/^ab\{\w+\(.*y\^.*\)\}[ce][df]$/);
});

// The cursor goes from behind the matrix into its last cell, d, so rows and columns are added
// after it and the removed ones are those of d. Cells are listed row by row: a new column gives
// `a, b, _, c, d, _`.
test.each([
  ['InsertMatrixRow', 'MathMatrix(a, b, c, d, _, _)', 2],
  ['InsertMatrixColumn', 'MathMatrix(a, b, _, c, d, _)', 3],
  ['DeleteMatrixRow', 'MathMatrix(a, b)', 2],
  ['DeleteMatrixColumn', 'MathMatrix(a, c)', 1],
] as const)('%s at the last cell gives %s', (action, expected, columns) => {
  const document = documentOf('ab^cd');
  const equation = equationOf('■(a&b@c&d)');
  document.AddToParagraph(equation);
  press(document, '←');
  const properties = new CMathMenuMatrix();
  properties.put_Action(c_oMathMenuAction[action]);
  const content = (): string => shown(equation.Root.Content, []);
  edit(() => document.Set_MathProps(properties), content);
  expect(content()).toBe(expected);
  const matrix = equation.Root.Content.find((item) => !item.IsRun()) as CMathMatrix;
  // The flat list of cells cannot tell three rows of two from two rows of three, so the number of
  // columns is checked too.
  expect(matrix.nCol).toBe(columns);
});

// Subscripts and superscripts alone both read `Degree`, so the letter that remains shows which was
// kept: from `x_1^2` the choice Sup leaves 2 and Sub leaves 1. In `DegreeSubSup` the base comes
// first, then the lower script, then the upper.
test.each([
  ['x^2', 'SubSup', 'DegreeSubSup(x, a, 2)'],
  ['x_2', 'SubSup', 'DegreeSubSup(x, 2, a)'],
  ['x_1^2', 'Sup', 'Degree(x, 2a)'],
  ['x_1^2', 'Sub', 'Degree(x, 1a)'],
  ['x^2', 'None', 'xa'],
])('of the scripts in %s the choice %s leaves or makes what belongs there', (text, choice, expected) => {
  const document = documentOf('ab^cd');
  const equation = equationOf(text);
  document.AddToParagraph(equation);
  press(document, '←');
  const properties = new CMathMenuScript();
  properties.put_ScriptType(c_oKweMathInterfaceScript[choice as 'Sup']);
  const content = (): string => shown(equation.Root.Content, []);
  const change = (): void => {
    document.StartAction(0);
    document.Set_MathProps(properties);
    // The typed letter shows where the command has put the cursor: in a newly made script, at the
    // end of the one that is kept, or behind x if none is left.
    document.EnterText('a');
    document.FinalizeAction();
  };
  edit(change, content);
  expect(content()).toBe(expected);
});

test('nothing is left of a placeholder, whoever comes to its place', () => {
  const document = documentOf('ab^cd');
  const equation = equationOf('');
  document.AddToParagraph(equation);
  // Formatting is applied while the placeholder still stands, so the letter typed next has to
  // replace it and not stand in a run beside it.
  document.AddToParagraph(new ParaTextPr({ Bold: true }));
  document.EnterText('x');
  expect(shown(equation.Root.Content, [])).toBe('x');
  press(document, '⌫');
  // Backspace has brought the placeholder back. With tracking on, a removal usually keeps the text
  // and marks it, but a placeholder is no text of anybody's and has to vanish at once.
  document.TrackRevisions = true;
  document.EnterText('y');
  expect(shown(equation.Root.Content, [])).toBe('y');
  document.TrackRevisions = false;
  const other = equationOf('');
  other.takeItem(equationOf('y'));
  // One item means that the run with the placeholder was replaced by the one taken in, not kept
  // next to it.
  expect(other.Root.Content).toHaveLength(1);
});

test('copied text says what an equation says, and what is more than text keeps it', () => {
  const document = documentOf('ab^cd');
  document.AddToParagraph(equationOf('x=(a+b)/c'));
  // The first step enters the denominator, and the three after it select. Once the selection
  // leaves the denominator it covers the whole fraction, and its text then has the brackets that
  // linear form needs.
  press(document, '←⇐⇐⇐');
  expect(document.GetSelectedText()).toContain('(a+b)/c');
  document.SelectAll();
  expect(document.GetSelectedText()?.trim()).toBe('abx=(a+b)/ccd');
  // With Math off, the equation drops out and the text on both sides closes up.
  expect(document.GetSelectedText(false, { Math: false })?.trim()).toBe('abcd');
  // Null instead of a string says that the selection holds more than plain text.
  expect(document.GetSelectedText(true)).toBeNull();
  const link = new CHyperlinkProperty();
  link.put_Value('https://a.example');
  // The text given for the link is just what is selected, so it counts as unchanged and the
  // content stays. Otherwise the equation would be replaced by its own letters.
  link.put_Text(document.GetSelectedText());
  document.AddHyperlink(link);
  expect(document.GetAllParaMaths().map((equation) => equation.GetSelectedText(true))).toEqual(['x=(a+b)/c']);
});

test('keyboards see the letters beside the cursor, and correct no others', () => {
  const document = documentOf('ab^cd');
  document.AddToParagraph(equationOf('a/b+cd'));
  // Up to nine letters are asked for, but the fraction ends the search, so three come back.
  expect(document.getTextBeforeCursor(9)).toBe('+cd');
  // Five steps to the left from behind d arrive before b: past d, c and +, into the denominator,
  // and past b. There the letters of other parts no longer count.
  press(document, '←←←←←xy');
  expect(document.getTextBeforeCursor(9)).toBe('xy');
  // Replaces the letters x and y, given by their codes, with z; b behind the cursor is left alone.
  document.CorrectEnterText([0x78, 0x79], [0x7a]);
  expect(stateOf(document)).toBe('ab{Fraction(a, z^b)+cd}cd');
  // Six steps go behind b, out of the fraction, past the three letters and out of the equation.
  // The e is then typed into the text of the paragraph, and neither `ab` nor `+cd` is seen from
  // there.
  press(document, '→→→→→→e');
  expect(document.getTextBeforeCursor(9)).toBe('e');
});

test('a column of a matrix that comes back is aligned as it was', () => {
  const document = documentOf('^');
  const equation = equationOf('■(a&b&c)');
  document.AddToParagraph(equation);
  const matrix = elementOf(equation) as CMathMatrix;
  // Neighbouring columns with the same alignment share one entry with a count. Aligning the first
  // of three columns to the left splits the entry into `1` and `2`, and deleting that column
  // leaves the entry for two.
  const read = (): string => matrix.Pr.mcs.map(({ count, mcJc }) => `${count} ${mcJc}`).join();
  const change = (properties: CMathMenuBase): string => edit(() => matrix.Apply_MenuProps(properties), read);
  const aligned = new CMathMenuMatrix();
  aligned.put_ColumnAlign(c_oKweMathInterfaceMatrixColumnAlign.Left);
  const removed = new CMathMenuMatrix();
  removed.put_Action(c_oMathMenuAction.DeleteMatrixColumn);
  expect([change(aligned), change(removed)]).toEqual([`1 ${MCJC_LEFT},2 ${MCJC_CENTER}`, `2 ${MCJC_CENTER}`]);
});

test('a line break goes to the operator before the cursor, also where that ends its run', () => {
  const document = documentOf('^');
  const equation = equationOf('a+b=');
  document.AddToParagraph(equation);
  // Text added this way gets a run of its own, so the equals sign is the last letter of the first
  // run while the cursor is at the start of the second. The operator has to be found across that
  // border.
  equation.Root.AddGroupedByStyleText('c');
  equation.Root.CurPos = 1;
  equation.Root.Content[1]!.MoveCursorToStartPos();
  const properties = new CMathMenuBase();
  properties.insert_ManualBreak();
  document.Set_MathProps(properties);
  // Gives the left edge of what is visible in each line, after a fresh layout.
  const starts = (): number[] => {
    document.RecalculateAllAtOnce(true);
    return paragraphs(document)[0]!.Lines.map(({ Ranges: [one] }) => one!.XVisible);
  };
  const [first, second] = starts();
  expect(second).toBeCloseTo(first!);
  // The new line moves below the operators of the first one.
  press(document, '←');
  // Key code 9 is Tab. It moves the broken line to below the first operator of the line above, and
  // with Shift it goes back to where it was.
  document.OnKeyDown({ keyCode: 9 } as EditorKeyEvent);
  const [start, moved] = starts();
  expect(moved! - start!).toBeCloseTo(equation.DispositionOpers[0]!);
  document.OnKeyDown({ keyCode: 9, shiftKey: true } as EditorKeyEvent);
  expect(starts()).toEqual([first, second]);
});

test('sections of brackets come and go with the sign between them', () => {
  const document = documentOf('^');
  const equation = equationOf('(a)');
  document.AddToParagraph(equation);
  press(document, '←');
  const brackets = elementOf(equation) as CDelimiter;
  const read = (): string => {
    // The separator is read from the sign object as a layout leaves it, so the layout comes first.
    document.RecalculateAllAtOnce(true);
    return `${shown(equation.Root.Content, [])} ${brackets.sepOper.code}`;
  };
  const change = (action: number): string => {
    const properties = new CMathMenuDelimiter();
    properties.put_Action(action);
    return edit(() => document.Set_MathProps(properties), read);
  };
  // Two sections need a separator and have its code; with a single one the code is -1, for no
  // sign. The cursor is still in the section of a when it is deleted, so the empty one stays.
  expect(change(c_oMathMenuAction.InsertArgument)).toBe('Delimiter(a, _) 124');
  expect(change(c_oMathMenuAction.DeleteArgument)).toBe('Delimiter(_) -1');
});

test('brackets go, and what they enclosed stays', () => {
  const document = documentOf('ab^cd');
  const equation = equationOf('(a/b│c)');
  document.AddToParagraph(equation);
  press(document, '←');
  const properties = new CMathMenuDelimiter();
  properties.put_Action(c_oMathMenuAction.RemoveBrackets);
  const content = (): string => shown(equation.Root.Content, []);
  edit(() => document.Set_MathProps(properties), content);
  // The sign that separated the two sections becomes a space, so their contents do not run
  // together.
  expect(content()).toBe('Fraction(a, b) c');
});

// Layout

/** An equation in a line of 100 mm, alone or behind a text. */
function laidOut(text: string, before = ''): { equation: ParaMath; paragraph: Paragraph } {
  const flow = new TextFlow();
  const equation = equationOf(text);
  // Text takes index 0, so the equation goes behind it. Without text the equation stands on a line
  // of its own, which lays it out larger than within a line of text.
  const paragraph = flow.add(before, (one) => one.AddToContent(before ? 1 : 0, equation));
  flow.layOut();
  return { equation, paragraph };
}

/**
 * The first item that is no run, as empty runs may precede it. Tests further up use this constant
 * too, which works because their bodies run after the module has been evaluated.
 */
const elementOf = ({ Root }: ParaMath): CMathBase => Root.Content.find((item) => !item.IsRun()) as CMathBase;
/**
 * Letters of the argument's own runs; those inside nested elements are not included.
 */
const lettersOf = (argument: CMathContent): CMathText[] =>
  argument.Content.flatMap((item) => (item.IsRun() ? (item.Content as unknown as CMathText[]) : []));

/** Notes the corners of outlines, and whether pens are chosen where lines lie beside the grid of pixels. */
class Outlines extends CGraphicsBase {
  readonly figures: [x: number, y: number][][] = [];
  readonly pens: boolean[] = [];
  /**
   * Kept as real state and returned by the getter, so code that reads the setting, changes it and
   * puts it back works as with a real graphics object.
   */
  private isOnGrid = true;

  override GetIntegerGrid(): boolean {
    return this.isOnGrid;
  }
  override SetIntegerGrid(isOn: boolean): void {
    this.isOnGrid = isOn;
  }
  override p_width(): void {
    // Notes the state of the grid at the moment a pen width is chosen; the width itself is of no
    // interest.
    this.pens.push(this.isOnGrid);
  }
  override _m(x: number, y: number): void {
    this.figures.push([[x, y]]);
  }
  override _l(x: number, y: number): void {
    // Lines continue the figure that the last move started, so a move has to come first.
    this.figures.at(-1)!.push([x, y]);
  }
}

function outlinesOf({ equation, paragraph }: ReturnType<typeof laidOut>): Outlines {
  const outlines = new Outlines();
  // The drawing context has just the fields given here, hence the cast. The offsets of zero keep
  // the positions relative to the element.
  elementOf(equation).drawSigns({ Graphics: outlines, Line: 0, Range: 0, Paragraph: paragraph } as never, 0, 0);
  return outlines;
}

test('a bracket opens to the same side, wherever it stands', () => {
  const shapes = (text: string): string[] =>
    outlinesOf(laidOut(text)).figures.map((corners) => {
      // Distances are measured from the left edge of each figure, so equal brackets compare as
      // equal wherever they stand in the line.
      const left = Math.min(...corners.map(([x]) => x));
      return corners.map(([x]) => (x - left).toFixed(2)).join();
    });
  const [open, close] = shapes('├[a/b┤]');
  expect(open).not.toBe(close);
  // The signs `├` and `┤` say which end a bracket is for, so `]` can open. The shapes must then
  // come in reverse order, not be mirrored to suit their side.
  expect(shapes('├]a/b┤[')).toEqual([close, open]);
});

test('signs that a file leaves out have no text', () => {
  const equation = new ParaMath();
  equation.Root.Add_Element(new CAccent({ chr: -1 }))
    .getBase()
    .Add_Text('a');
  equation.Root.Add_GroupCharacter({ chr: -1 }, 'b');
  equation.Root.Add_NAry({ chr: -1, subHide: true, supHide: true }, 'c');
  equation.Root.Correct_Content(true);
  // The accent and the group character leave just their bases a and b, with no sign for the code
  // -1; the last operator leaves its argument behind `▒`.
  expect(equation.GetSelectedText(true)).toMatch(/^a *b *▒\(c\)$/u);
});

test('lines through a framed part are as thin as its frame', () => {
  const framed = laidOut('▭a');
  Object.assign(elementOf(framed.equation).Pr, { strikeBLTR: true });
  // One entry means that a pen was chosen exactly once, and false that this happened while
  // alignment to the pixel grid was off.
  expect(outlinesOf(framed).pens).toEqual([false]);
});

test('one line goes below all of an underlined equation, as thick as its first letters want it', () => {
  class Lines extends CGraphicsBase {
    readonly found: number[][] = [];
    override drawHorLine(_align: number, ...line: number[]): void {
      this.found.push(line);
    }
  }
  const { equation, paragraph } = laidOut('a/b+c');
  equation.Apply_TextPr(Object.assign(new CTextPr(), { Underline: true, FontSize: 36 }), undefined, true);
  // The new size makes the letters larger, so the paragraph is laid out again, at the same width
  // of 100, before it is drawn.
  paragraph.Reset(0, 0, 100, 1000, 0);
  paragraph.Recalculate_Page(0);
  const lines = new Lines();
  paragraph.Draw(0, lines);
  const { X, W, Y, H } = equation.Get_LineBound(0, 0)!;
  // The bar of the fraction comes first and the underline second. The empty default makes a
  // missing underline fail in the comparisons below instead of in the destructuring.
  const [_fraction, [y, left, right, width] = [], ...others] = lines.found;
  expect(others).toEqual([]);
  expect([left, right]).toEqual([expect.closeTo(X, 1), expect.closeTo(X + W, 1)]);
  expect(y).toBeCloseTo(Y + H, 1);
  // Two points in millimetres, about 0.71: an eighteenth of the font size of 36 points.
  expect(width).toBeCloseTo((2 * 25.4) / 72);
});

test('tracked letters have the colour of who changed them, and others do not', () => {
  class Letters extends CGraphicsBase {
    readonly colors: string[] = [];
    private color = '';
    override b_color1(...color: number[]): void {
      this.color = color.join();
    }
    override tg(): void {
      this.colors.push(this.color);
    }
  }
  const { equation, paragraph } = laidOut('x', 'a');
  const colors = (): string[] => {
    const letters = new Letters();
    paragraph.Draw(0, letters);
    return letters.colors;
  };
  const [plain] = colors();
  const text = paragraph.Content[0] as ParaRun;
  text.SetReviewType(reviewtype_Remove);
  const tracked = text.ReviewInfo!.GetColor();
  // Built in the same form as the recorded colours, with 255 as the fourth part for full opacity.
  const own = [tracked.r, tracked.g, tracked.b, 255].join();
  expect(colors()).toEqual([own, plain]);
  // The text goes back to untracked first, so the second comparison shows the colour moving to the
  // equation alone.
  text.SetReviewType(reviewtype_Common);
  equation.Root.SetReviewType(reviewtype_Add);
  expect(colors()).toEqual([plain, own]);
});

test('an operator stands apart from its operands, a sign close to its number', () => {
  const gapsOf = (text: string): number[] => {
    // Either code is accepted, the minus sign or the plain hyphen, so the test does not depend on
    // which one the letter is stored as.
    const minus = lettersOf(laidOut(text).equation.Root).find(({ value }) => value === 0x2212 || value === 0x2d)!;
    return [minus.GapLeft, minus.GapRight];
  };
  const [left, right] = gapsOf('a-b') as [number, number];
  expect(left).toBeGreaterThan(0.5);
  expect(right).toBeGreaterThan(0.5);
  // At the start there is no left operand, so the minus is a sign and gets no room on either side.
  expect(gapsOf('-b')).toEqual([0, 0]);
});

test.each([
  ['a,2', true],
  ['1;25', true],
  ['1,25', false],
])('what separates in %s has room behind it: %s', (text, hasRoom) => {
  const letters = lettersOf(laidOut(text).equation.Root);
  // Room after a separator is stored as the left gap of the letter that follows. Between two
  // digits a comma belongs to the number and `1,25` stays closed, while a semicolon separates even
  // there.
  const behind = letters[letters.findIndex(({ value }) => value === 0x2c || value === 0x3b) + 1]!;
  expect(behind.GapLeft > 0).toBe(hasRoom);
});

test('letters that come together stand as close as others', () => {
  const flow = new TextFlow();
  const equation = equationOf('E=m');
  flow.add('', (one) => one.AddToContent(0, equation));
  flow.layOut();
  // Removes the equals sign, so E and m become neighbours. The gaps it caused must go with the
  // next layout, giving the same width as `Em` written directly.
  (equation.Root.Content[0] as ParaRun).Remove_FromContent(1, 1);
  flow.layOut();
  expect(equation.Root.Content[0]!.size.width).toBeCloseTo(laidOut('Em').equation.Root.Content[0]!.size.width);
});

test('words from the right are read from there, with joined letters, while their equation goes on to the right', () => {
  const { equation, paragraph } = laidOut('سرعة زمن=كتلة+x');
  const letters = lettersOf(equation.Root);
  // Letters are stored in reading order; sorting them by position gives the order seen from left
  // to right. Each Arabic part is reversed in itself, but the parts around = and + keep their
  // order.
  const seen = letters
    .toSorted((one, other) => one.pos.x - other.pos.x)
    .map(({ value }) => String.fromCodePoint(value!));
  expect(seen.join('')).toBe('نمز ةعرس=ةلتك+x');
  const widthOf = (text: string): number => laidOut(text).equation.Root.Content[0]!.size.width;
  // Three joined letters are narrower than three single ones, because they take the shorter forms
  // used inside a word.
  expect(widthOf('ببب')).toBeLessThan(0.9 * 3 * widthOf('ب'));
  const { x, y } = equation.Root.GetLinePosition(0, 0);
  const [first, second] = letters as [CMathText, CMathText];
  // Nine tenths of the way across is near the right edge of the second letter. Reading from the
  // right, that is the side before it, where the first letter begins to its right.
  paragraph.MoveCursorToXY(x + second.pos.x + 0.9 * second.GetWidth(), y);
  expect(paragraph.GetCalculatedCurPosXY().X).toBeCloseTo(x + first.pos.x);
});

test('a fraction is smaller in a line of text, and its parts are centred over each other', () => {
  const display = elementOf(laidOut('a/bcd').equation);
  const [over, under] = display.Content as [CMathContent, CMathContent];
  expect(over.pos.x + over.size.width / 2).toBeCloseTo(under.pos.x + under.size.width / 2);
  // Positions grow downward, so a negative one lies above the line on which the fraction stands.
  expect(over.pos.y).toBeLessThan(0);
  expect(under.pos.y).toBeGreaterThan(0);
  const inline = elementOf(laidOut('a/bcd', 'text ').equation);
  expect(inline.Content[0]!.size.width).toBeLessThan(over.size.width);
});

test('the rows of an equation array meet at their ampersands', () => {
  const array = elementOf(laidOut('█(x&=1@10y+z&=23)').equation);
  // The ampersand stands before the equals sign in both rows, so these signs must share one x
  // although the left sides differ in width.
  const [first, second] = array.Content.map((row) => lettersOf(row).find(({ value }) => value === 0x3d)!.pos.x);
  expect(first).toBeCloseTo(second!);
});

test('a long equation goes on with an operator, further to the right', () => {
  const text = Array.from({ length: 30 }, (_, index) => `a_${index}`).join('+');
  const { equation, paragraph } = laidOut(text);
  const starts = paragraph.Lines.map(({ Ranges }) => Ranges[0]!.XVisible);
  expect(starts.length).toBeGreaterThan(2);
  // Further lines are indented by 25.4 mm, one inch, measured from the start of the first.
  expect(starts[1]! - starts[0]!).toBeCloseTo(25.4);
  expect(equation.Is_Inline()).toBe(false);
  // A table asks how wide its cells want to be, and may leave their lines as they are.
  const width = equation.Root.GetWidth(0, 0);
  expect(paragraph.RecalculateMinMaxContentWidth().Max).toBeGreaterThan(2 * width);
  // The wanted width is that of the unbroken equation. Finding it must not disturb the existing
  // lines, so the width of the first one is compared before and after.
  expect(equation.Root.GetWidth(0, 0)).toBe(width);
  // Behind text the equation is part of the line, and its further lines start at the margin like
  // those of text.
  expect(laidOut(text, 'text ').paragraph.Lines[1]!.Ranges[0]!.XVisible).toBe(0);
});

test.each(['sin', 'lim┬(n→∞)'])('what %s is applied to goes on in further lines', (name) => {
  // U+2061 applies the name to what follows, and the brackets `〖〗` group the argument without
  // being drawn.
  const { Lines } = laidOut(`${name}\u2061〖${Array.from({ length: 60 }, () => 'ab').join('+')}〗`).paragraph;
  expect(Lines.length).toBeGreaterThan(2);
  expect(Lines.every(({ Ranges: [range] }) => range!.W <= range!.XEnd - range!.X + 0.01)).toBe(true);
});

test('the caret at the end of a line stands there, also where the equation goes on', () => {
  const { paragraph } = laidOut(`${'abcdefgh+'.repeat(12)}x`);
  const [first, second] = paragraph.Lines.map(({ Ranges }) => Ranges[0]!.XEndVisible);
  const caretBehind = (line: number): number => {
    // The sum of both ends lies to the right of either line. The end of one line and the start of
    // the next are the same place in the equation, so the caret has to keep to the clicked line.
    paragraph.MoveCursorToXY(first! + second!, paragraph.Pages[0]!.Y + paragraph.Lines[line]!.Y);
    return paragraph.GetCalculatedCurPosXY().X;
  };
  expect(caretBehind(0)).toBeCloseTo(first!, 1);
  expect(caretBehind(1)).toBeCloseTo(second!, 1);
});

test.each([
  ['where it has to', Array.from({ length: 30 }, () => 'abc').join('□(==)'), undefined],
  ['where somebody wants it to', 'ab□(==)cd', new CMathBreak()],
  ['in a bracket, too', `(${Array.from({ length: 30 }, () => 'abc').join('□(==)')})`, undefined],
])('a line ends before a box that stands for an operator: %s', (_name, text, brk) => {
  const flow = new TextFlow();
  const equation = equationOf(text);
  // With an enclosing bracket the boxes lie in its first argument, so that argument is searched
  // instead of the root.
  const bracket = text.startsWith('(') ? elementOf(equation).Content[0] : undefined;
  const { Content } = bracket ?? equation.Root;
  // Marks the boxes as operators, with a forced break in one case. This comes before the layout,
  // which decides by it where lines may end.
  for (const item of Content) if (!item.IsRun()) Object.assign(item.Pr, { opEmu: true, brk });
  const { Lines } = flow.add('', (one) => one.AddToContent(0, equation));
  flow.layOut();
  const starts = Lines.map((_line, line) =>
    (bracket ?? equation.Root).mathItemsInRange(line, 0).find((item) => !item.IsEmptyRange(line, 0)),
  );
  expect(starts.length).toBeGreaterThan(1);
  // Each line after the first must begin with a box. Comparing with false also rejects a line for
  // which no item was found.
  expect(starts.slice(1).every((item) => item?.IsRun() === false)).toBe(true);
  expect(Lines.every(({ Ranges: [range] }) => range!.W <= range!.XEnd - range!.X + 0.01)).toBe(true);
});

test('lines within a bracket are as far apart as others', () => {
  const text = Array.from({ length: 60 }, () => 'a').join('+');
  // Takes the second and third lines, as the first and last may differ in height. The bracketed
  // equation may have higher lines, but not lower ones.
  const heights = [text, `(${text})`].map((one) =>
    laidOut(one)
      .paragraph.Lines.slice(1, 3)
      .map(({ Top, Bottom }) => Bottom - Top),
  );
  expect(heights[1]![0]).toBeGreaterThanOrEqual(heights[0]![0]! - 0.01);
});

test('an equation comes into the line of text and goes back to one of its own', () => {
  const document = documentOf('^');
  const equation = equationOf('a/b');
  document.AddToParagraph(equation);
  const read = (): string => `${equation.IsInlineMode()} ${paragraphs(document)[0]!.GetText({ ParaSeparator: '' })}`;
  const alone = read();
  expect(edit(() => document.ConvertMathDisplayMode(true), read)).not.toBe(alone);
  expect(edit(() => document.ConvertMathDisplayMode(false), read)).toBe(alone);
  document.AlignParagraphs(align_Right);
  // The equation keeps its own alignment, and the formatting reported for the paragraph has to
  // agree with it.
  expect([equation.Get_Align(), document.getFormatting().get_ParaPr().get_Jc()]).toEqual([align_Right, align_Right]);
});

test('an equation beside text is aligned with its paragraph, on pages that wait for their layout too', () => {
  const document = documentOf('text^');
  const equation = equationOf('x');
  document.AddToParagraph(equation);
  // The flag now says that the equation stands alone, although text still precedes it and no
  // layout has followed. Alignment must go by the text and reach the paragraph.
  equation.Set_Inline(false);
  document.AlignParagraphs(align_Right);
  expect(paragraphs(document)[0]!.Pr.Jc).toBe(align_Right);
});

test.each([true, false])('an equation in a link stands on its own behind a line break: %s', (hasBreak) => {
  const document = documentOf('ab');
  const [paragraph] = paragraphs(document);
  const run = paragraph!.createRun();
  run.AddText('cd');
  // Index 2 is behind both letters of `cd`, so the break directly precedes the equation in the
  // link. It makes the equation start a line, which lets it stand on its own.
  if (hasBreak) run.AddToContent(2, new CRunBreak(break_Line));
  const equation = equationOf('x');
  const link = new ParaHyperlink();
  link.AddToContent(0, run);
  link.AddToContent(1, equation);
  paragraph!.AddToContent(1, link);
  document.RecalculateAllAtOnce(true);
  expect(equation.Get_Inline()).toBe(!hasBreak);
});

test('the document says where further lines of its equations go, and an operator where they begin', () => {
  const document = documentOf('^');
  const equation = equationOf(Array.from({ length: 30 }, () => 'abc').join('+'));
  document.AddToParagraph(equation);
  const ends = (): number[] => {
    document.RecalculateAllAtOnce(true);
    // The free room to the right of each line: more than 1 for an indented line, about 0 for one
    // set to the right margin.
    return paragraphs(document)[0]!.Lines.map(({ Ranges: [one] }) => one!.XEnd - one!.XVisible - one!.W);
  };
  expect(ends()[1]).toBeGreaterThan(1);
  const settings = new MathPr();
  settings.wrapRight = true;
  edit(
    () => document.SetMathSettings(settings),
    () => document.Settings.MathSettings?.wrapRight ?? false,
  );
  expect(ends().at(-1)).toBeCloseTo(0);
  equation.Root.MoveCursorToStartPos();
  // Three steps go past `abc` and stop before the first plus, an operator at which a line can
  // begin.
  for (let steps = 3; steps > 0; steps--) document.MoveCursorRight();
  expect(equation.Get_MenuProps().can_InsertManualBreak()).toBe(true);
});

test('the settings of equations say what somebody has changed, and either an indent or the right margin', () => {
  const usual = (): CMathMenuSettings => new CMathMenuSettings(Object.assign(new MathPr(), mathSettingsOf(undefined)));
  const indented = Object.assign(new MathPr(), { wrapIndent: 12.7, lMargin: 0 });
  // Settings equal to the usual ones give an empty record, so just the differences are stored.
  expect(usual().toRecord()).toEqual(new MathPr());
  // The right margin wins over an indent: wrapIndent disappears from the record even though it was
  // there before, while lMargin is kept.
  expect(Object.assign(usual(), { WrapIndent: 1.27, WrapRight: true }).toRecord(indented)).toEqual(
    Object.assign(new MathPr(), { wrapRight: true, lMargin: 0 }),
  );
});

// An obstacle from 20 to 40 on a line of 100 leaves 20 on its left and 60 on its right, so the
// equation takes the second range and is centred there, at about 70. One from 15 to 85 leaves 15
// on either side, too little for ten letters, so the line goes below its lower edge at 50.
test.each([
  ['stands in the widest part of a line', 'a+b=c', [[20, 40]], 1, 0],
  ['goes below what leaves it too little room', 'abcdefghij', [[15, 85]], 0, 50],
] as const)('beside what floats, an equation %s', (_name, text, floats, range, top) => {
  const flow = new TextFlow();
  for (const [X0, X1] of floats) flow.obstacles.push({ X0, X1, Y0: 0, Y1: 50 } as never);
  const equation = equationOf(text);
  const paragraph = flow.add('', (one) => one.AddToContent(0, equation));
  flow.layOut();
  const [line] = paragraph.Lines;
  const { X, XEnd, XVisible, W } = line!.Ranges[range]!;
  expect(W).toBeGreaterThan(5);
  expect(XVisible + W / 2).toBeCloseTo((X + XEnd) / 2);
  expect(line!.Y).toBeGreaterThanOrEqual(top);
  expect(line!.Y).toBeLessThan(top + 10);
});

test.each([
  ['\\frac{a}{b}+\\sqrt[3]{x}', 'a/b+√(3&x)'],
  ['\\sum_{i=1}^n x_i', '∑_(i=1)^n▒(x_i)'],
  ['\\begin{pmatrix}a&b\\\\c&d\\end{pmatrix}', '(■(a&b@c&d))'],
])('%s is an equation', (latex, unicode) => {
  const equation = ParaMath.fromLatex(latex);
  expect(equation.GetSelectedText(true)).toBe(unicode);
  // Going to LaTeX and back must give the same linear text, so the writer and the reader are
  // checked against each other.
  equation.ConvertToLaTeX();
  equation.ConvertFromLaTeX();
  expect(equation.GetSelectedText(true)).toBe(unicode);
});

test.each([true, false])('a tracked removal of an equation takes all of it, or nothing: accepted %s', (isAccepted) => {
  const before = 'a{Fraction(b, c)}d';
  const document = documentOf('a^d');
  const read = (): string => shown(paragraphs(document)[0]!.Content, []);
  document.AddToParagraph(equationOf('b/c'));
  expect(read()).toBe(before);
  document.TrackRevisions = true;
  document.SelectAll();
  document.Remove(1);
  // A tracked removal only marks the content, so the text is unchanged until the change is
  // accepted or rejected.
  expect(read()).toBe(before);
  document.TrackRevisions = false;
  const settled = edit(() => {
    if (isAccepted) document.AcceptRevisionChanges(undefined, true);
    else document.RejectRevisionChanges(undefined, true);
  }, read);
  expect(settled).toBe(isAccepted ? '' : before);
});

test.each([STY_PLAIN, STY_BOLD, STY_ITALIC])('rejected, letters of an equation have their look again: %i', (style) => {
  const document = documentOf('a^d');
  const equation = equationOf('x');
  document.AddToParagraph(equation);
  const run = equation.Root.Content.find((one) => one.IsRun() && !one.IsEmpty()) as ParaRun;
  // Set before tracking starts, so this style is the one a rejection has to bring back.
  run.Math_Apply_Style(style);
  document.TrackRevisions = true;
  document.SelectAll();
  // Both properties are set to the opposite of what would give the style. Bold letters become
  // italic and lose their weight; plain ones become bold and italic. The style therefore differs
  // at the end in each case.
  for (const look of [{ Italic: style !== STY_ITALIC }, { Bold: style !== STY_BOLD }]) document.FormatText(look);
  document.TrackRevisions = false;
  expect(run.MathPrp.sty).not.toBe(style);
  document.RejectRevisionChanges(undefined, true);
  expect(run.MathPrp.sty).toBe(style);
});

test('a tracked equation that is rejected leaves nothing of itself', () => {
  const document = documentOf('a^d');
  // Puts a minimal editor in the global place, with the document and a sendEvent that does
  // nothing, and takes it out again at the end so that it does not reach other tests.
  setEditor({ WordControl: { m_oLogicDocument: document }, sendEvent: () => undefined } as unknown as EditorApi);
  document.TrackRevisions = true;
  document.AddToParagraph(equationOf('b/c'));
  document.TrackRevisions = false;
  const read = (): string => shown(paragraphs(document)[0]!.Content, []);
  expect(read()).toBe('a{Fraction(b, c)}d');
  // Rejecting the insertion takes the equation itself away, not just its letters; an empty one
  // would show as braces between a and d.
  expect(edit(() => document.RejectRevisionChanges(undefined, true), read)).toBe('ad');
  setEditor(null);
});
