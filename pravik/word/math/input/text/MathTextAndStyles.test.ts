/*
 * Checks how layers of equation text join, insert, wrap and style their pieces, how formattings
 * are compared, and how characters of an argument are read and inserted. Small helpers build
 * formattings and layers, and the test arguments stand for the equation model. Several
 * expectations depend on the order of calls, because adding, wrapping and flattening change the
 * layer they work on.
 */
import { describe, expect, it } from 'vitest';
import { reviewtype_Add, reviewtype_Common } from '../../../../common/base/codes/textFormatting.ts';
import { CTextPr } from '../../../../common/formatting/text/CTextPr.ts';
import { TestArgument, type TestRun } from '../testing/model.ts';
import { AddTextByPos, CMathContentIterator, ContentWithStylesIterator, ConvertMathTextToText } from './contentText.ts';
import { MathMetaData } from './MathMetaData.ts';
import { MathText } from './MathText.ts';
import { MathTextAdditionalData } from './MathTextAdditionalData.ts';
import { MathTextAndStyles } from './MathTextAndStyles.ts';

/**
 * Each call gives separate data with a style, so that a test can set flags on one without touching
 * another. The style matters: data without one equals any other data.
 */
function styled(fields: Partial<CTextPr> = {}): MathTextAdditionalData {
  return new MathTextAdditionalData(Object.assign(new CTextPr(), fields));
}

const text = (...pieces: (MathText | string)[]): MathTextAndStyles => {
  const layer = new MathTextAndStyles();
  for (const piece of pieces) layer.AddText(piece);
  return layer;
};

describe('the text of an equation', () => {
  it('goes on in the accumulator that it is given', () => {
    const latex = new MathTextAndStyles(true);
    // The proxy hands back the layer it is given, so toBe checks identity; in the next line the
    // second argument is ignored for the same reason.
    expect(new MathTextAndStyles(latex)).toBe(latex);
    expect(new MathTextAndStyles(latex, true).IsLaTeX()).toBe(true);
    expect(new MathTextAndStyles().IsLaTeX()).toBe(false);
  });

  it('joins pieces of one formatting, but none to an escaped slash', () => {
    const slash = styled();
    slash.metaData.setIsEscapedSlash(true);
    const layer = text(new MathText('a', styled()), new MathText('b', styled()), new MathText('/', slash));
    // The same formatting as the piece before, yet it stays apart, because AddText never appends
    // to an escaped slash.
    layer.AddText(new MathText('/', slash));
    layer.AddText(new MathText('c', styled({ Bold: true })));
    // Must be checked before Flat, which has no rule for slashes and appends to the pieces of the
    // layer themselves: afterwards the second item would read "//".
    expect(layer.arr.map((piece) => (piece as MathText).text)).toEqual(['ab', '/', '/', 'c']);
    expect(layer.Flat().map((piece) => piece.text)).toEqual(['ab', '//', 'c']);
  });

  it('keeps positions while items are inserted', () => {
    const layer = new MathTextAndStyles();
    const argument = layer.Add(new TestArgument('x'));
    // The argument starts at pos 1. Each insertion before it moves it by one, to 2 and then 3,
    // while those behind it leave it there, so GetExact finds it at index 2.
    layer.AddBefore(argument, 'a');
    layer.AddBefore(argument, 'b');
    const first = layer.AddAfter(argument, '\\below');
    layer.AddAfter(first, 'd');
    // Inserting "d" left this mark at pos 4, so "c" goes in at index 3 and the mark moves to 5.
    layer.AddBefore(first, 'c');
    expect(layer.GetText()).toBe('abxc\\belowd');
    expect(layer.GetExact(argument)).toBe(layer.arr[2]);
  });

  it('wraps one item', () => {
    for (const [isLaTeX, wrapped] of [[false, '(x)[y]'] as const, [true, '{x}[y]'] as const]) {
      const layer = new MathTextAndStyles(isLaTeX);
      // The flag keeps "x" and "y" two items; without it they would join, as neither has
      // formatting. Wrapping turns an item into a layer at the same index, so the second position
      // still holds.
      const positions = ['x', 'y'].map((piece) => layer.AddText(new MathText(piece), true));
      layer.WrapExactElement(positions[0]!);
      layer.WrapExactElement(positions[1]!, '[', ']');
      expect(layer.GetText()).toBe(wrapped);
    }
  });

  it('keeps a LaTeX word and the letter behind it apart', () => {
    const layer = new MathTextAndStyles(true);
    // The "x" joins "\alpha" with a space, since the letter would lengthen the command's name. A
    // digit can't, so "1" follows "\beta" directly.
    for (const piece of ['\\alpha', 'x', '\\beta', '1']) layer.AddText(new MathText(piece), piece === '\\beta');
    expect(layer.GetText()).toBe('\\alpha x\\beta1');
  });

  it('gives the first formatting, and its fallback once', () => {
    const style = styled();
    const fallback = styled();
    const layer = new MathTextAndStyles();
    layer.Add(new MathTextAndStyles());
    layer.Add(text(new MathText('x', style)));
    layer.SetNotGetStyleFromFirst();
    // The first call returns the fallback and sets the flag back; the second skips the empty layer
    // and finds the style of "x".
    expect([1, 2].map(() => layer.GetStyleFromFirst(fallback))).toEqual([fallback, style]);
    expect(layer.GetStyleFromFirst(fallback)).toBe(style);
    expect(new MathTextAndStyles().GetStyleFromFirst(fallback)).toBeUndefined();
  });
});

describe('formatting', () => {
  it('is compared in all its parts', () => {
    const marked = styled();
    marked.SetAdditionalReviewType(reviewtype_Add);
    const common = styled();
    common.SetAdditionalReviewType(reviewtype_Common);
    expect([styled().IsStyleEqual(styled()), styled().IsStyleEqual(styled({ Bold: true }))]).toEqual([true, false]);
    // The review types differ in the first pair. In the second the other data has no style, which
    // ends the comparison before the review type is reached.
    expect([marked.IsStyleEqual(common), marked.IsStyleEqual(new MathTextAdditionalData())]).toEqual([false, true]);
    const slash = styled();
    slash.metaData.setIsEscapedSlash(true);
    expect([slash.IsMetaDataEqual(undefined), slash.IsMetaDataEqual(new MathMetaData())]).toEqual([false, false]);
    expect([styled().IsMetaDataEqual(undefined), styled().IsStyleEqual(undefined)]).toEqual([true, false]);
  });
});

describe('the characters of an argument', () => {
  it('are read from the cursor back', () => {
    const argument = new TestArgument('abc');
    // With the cursor at 2 reading starts at index 1, so "c" is left out. NextCopy reads "b"
    // without moving, Next reads it again, then gives 97 for "a", and false once no run is left.
    (argument.Content[0] as TestRun).State.ContentPos = 2;
    const iterator = new CMathContentIterator(argument);
    expect([iterator.NextCopy(), iterator.Next(true), iterator.Next(), iterator.Next()]).toEqual(['b', 'b', 97, false]);
  });

  it('are inserted at a place', () => {
    const argument = new TestArgument('ad');
    // Run 0, character 1: "b" goes in at 1 and "c" at 2, which pushes "d" to the end.
    AddTextByPos(argument, { GetMathPos: () => 0, GetPosition: () => 1 }, 'bc');
    expect(argument.shown()).toBe('abcd');
  });

  it('are joined from lists of any depth', () => {
    const list = [new MathText('a'), undefined, ['b', [new TestArgument('c')]]];
    expect(ConvertMathTextToText(list)).toBe('abc');
    expect(ConvertMathTextToText([])).toBe('');
    expect(ContentWithStylesIterator([1, [2, [3, 4]], 5])).toEqual([1, 2, 3, 4, 5]);
  });
});
