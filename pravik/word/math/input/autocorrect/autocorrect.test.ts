/*
 * Checks the replacement lists, the replacing of words and sign pairs in an argument, the finding
 * of function names and the scan up to the cursor. Edits go through the API object into
 * module-level lists, which the replacing functions then read. Those lists outlive a single test,
 * so a test that changes them also puts them back.
 */
import { describe, expect, it } from 'vitest';
import { MathLiterals } from '../literals/MathLiterals.ts';
import { TestArgument, type TestRun } from '../testing/model.ts';
import { getAutoCorrection } from './lists.ts';
import { MathAutoCorrectionList } from './MathAutoCorrectionList.ts';
import { mathAutoCorrectApi } from './mathAutoCorrectApi.ts';
import {
  GetInfo,
  GetInfoAboutCMathContent,
  IsFunctionNameToken,
  type PlacedCharacter,
  TokenSearch_All,
} from './positions.ts';
import {
  CheckFunctionOnCursor,
  CorrectAllSpecialWords,
  CorrectAllWords,
  CorrectSpecialWordOnCursor,
  IsLastFunc,
  RemoveCountFormMathContent,
} from './words.ts';

/**
 * Gives each code point a triple of symbol, 0 and its index, so "foo" ends with ['o', 0, 2].
 */
const placed = (text: string): PlacedCharacter[] => [...text].map((symbol, i) => [symbol, 0, i] as const);

describe('replacements', () => {
  it('come from the vocabulary', () => {
    const rules = new Map(MathAutoCorrectionList.arrRuleList);
    // A font command is joined with its letter to one name, hence \mathbfa. Vocabulary words whose
    // value is not a string get no rule.
    expect([rules.get('\\alpha'), rules.get('\\mathbfa'), rules.get('\\left')]).toEqual([
      [0x3b1],
      [0x1d41a],
      undefined,
    ]);
    const names = MathAutoCorrectionList.arrRuleList.map(([name]) => name);
    // After slice(1), names[i] is the neighbour before name, so this proves ascending order over
    // the whole list.
    expect(names.slice(1).every((name, i) => names[i]! <= name)).toBe(true);
    expect(MathAutoCorrectionList.oSpecialList['->']).toEqual([0x2192]);
  });

  it('follow what the user sets', () => {
    mathAutoCorrectApi.kwe_AddOrEditFromAutoCorrectMathSymbols('\\own', [0x1d400, 0x62]);
    // The replacement has two code points, one of them beyond 16 bits; both must arrive as one
    // string.
    expect(getAutoCorrection()['\\own']).toBe('𝐀b');
    mathAutoCorrectApi.kwe_deleteFromAutoCorrectMathSymbols('\\own');
    expect(getAutoCorrection()['\\own']).toBeUndefined();
    mathAutoCorrectApi.kwe_AddFromAutoCorrectMathFunctions('foo');
    expect(IsFunctionNameToken(placed('foo'))).not.toBe(false);
    mathAutoCorrectApi.kwe_deleteFromAutoCorrectMathFunctions('foo');
    expect(IsFunctionNameToken(placed('foo'))).toBe(false);
  });

  it('replace words and pairs where they stand', () => {
    const words = new TestArgument('\\alpha+\\beta+\\1\\');
    // A backslash with no known word behind it stays as it was.
    expect([CorrectAllWords(words), words.shown()]).toEqual([true, 'α+β+\\1\\']);
    const pairs = new TestArgument('a->b<=c');
    expect([CorrectAllSpecialWords(pairs), pairs.shown()]).toEqual([true, 'a→b≤c']);
  });

  it('of pairs, too, are those in use', () => {
    mathAutoCorrectApi.kwe_AddOrEditFromAutoCorrectMathSymbols('->', 0x21d2);
    const changed = new TestArgument('a->b');
    CorrectAllSpecialWords(changed);
    expect(changed.shown()).toBe('a⇒b');
    // Puts the built-in arrow back, since the next test expects → for the same pair.
    mathAutoCorrectApi.kwe_AddOrEditFromAutoCorrectMathSymbols('->', 0x2192);
  });

  it('replace a pair at the cursor where it stands, so that the sign looks as the text before it', () => {
    const content = new TestArgument('a->');
    expect(CorrectSpecialWordOnCursor(content)).toBe(true);
    // One run is left, not two: the sign went into the run that already held the "a".
    expect(content.Content.map((item) => (item as TestRun).text)).toEqual(['a→']);
    expect(CorrectSpecialWordOnCursor(new TestArgument('\\,'))).toBeUndefined();
  });
});

describe('names of functions', () => {
  it('are the longest that end a text', () => {
    const found = IsFunctionNameToken(placed('xarcsin'));
    // "sin" ends this text too, but the longer name wins; it starts at index 1, behind the x.
    expect(found && [found[0].position, found[1]]).toEqual([[0, 1], 'arcsin']);
    expect(IsFunctionNameToken(placed('sinx'))).toBe(false);
  });

  it('stand alone before the cursor', () => {
    const starts = ['sin', 'a+sin ', 'asi n', 'bsin', 'sin2'].map(
      (text) => CheckFunctionOnCursor(new TestArgument(text))?.position,
    );
    // A space behind the name is passed over, while a space within it, a letter before it or a
    // digit behind it prevents the match.
    expect(starts).toEqual([[0, 0], [0, 2], undefined, undefined, undefined]);
    expect(IsLastFunc(new TestArgument('sin'))).toEqual(['s', 0, 0]);
    expect(IsLastFunc(new TestArgument('+'))).toBe(false);
  });
});

describe('the scan of an argument', () => {
  it('ends at the cursor', () => {
    const content = new TestArgument('a/b^c');
    // With the cursor at 3 only "a/b" lies before it, so the ^ at index 3 is not reported.
    (content.Content[0] as TestRun).State.ContentPos = 3;
    const tokens = GetInfo(content, TokenSearch_All).map((position) => [position.GetText(), position.GetType()]);
    expect(tokens).toEqual([['/', MathLiterals.divide.id]]);
  });

  it('finds functions in runs', () => {
    const [positions] = GetInfoAboutCMathContent(new TestArgument('2+sin'), TokenSearch_All);
    // The function is reported at its first letter, index 2.
    expect(positions!.map((position) => [position.GetPosition(), position.GetType()])).toEqual([
      [1, MathLiterals.operator.id],
      [2, MathLiterals.func.id],
    ]);
  });
});

it('removes characters from the end, and can spare the last', () => {
  const content = new TestArgument('abcd');
  // Sparing the last character, the count of 2 takes "c" and "b" and leaves "ad".
  expect(RemoveCountFormMathContent(content, 2, true)).toBe(content.Content[0]);
  expect(content.shown()).toBe('ad');
});
