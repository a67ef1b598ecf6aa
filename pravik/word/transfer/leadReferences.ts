import { para_Hyperlink, para_InstrText } from '../../common/base/codes/paraItems.ts';
import type { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';

type Word = { run: ParaRun; index: number; letter: string }[];

const textOf = (word: Word): string => word.map(({ letter }) => letter).join('');

/** The words of the codes of fields. In a formula, signs part them, too. */
function wordsOfCodes(paragraphs: readonly Paragraph[]): Word[] {
  const words: Word[] = [[]];
  let isStart = true;
  let isFormula = false;
  for (const paragraph of paragraphs)
    paragraph.CheckRunContent((run) => {
      for (const [index, element] of run.Content.entries()) {
        const isCode = element.Type === para_InstrText;
        const letter = isCode ? String.fromCodePoint(element.GetCodePoint()) : ' ';
        if (isStart) isFormula = letter === '=';
        isStart = !isCode || (isStart && letter === ' ');
        if ((isFormula ? /[^\p{L}\p{M}\p{N}_]/u : /[\s"]/).test(letter)) words.push([]);
        else words.at(-1)!.push({ run, index, letter });
      }
      return false;
    });
  return words;
}

/**
 * Fields and links of text that is coming in, and led to some bookmarks, lead to others. Tells to which bookmarks some led,
 * in small letters.
 */
export function leadReferences(paragraphs: readonly Paragraph[], names: ReadonlyMap<string, string>): Set<string> {
  const newNames = new Map(Array.from(names, ([from, to]) => [from.toLowerCase(), to]));
  const newName = (name: string): string | undefined => newNames.get(name.toLowerCase());
  const links = paragraphs
    .flatMap(({ Content }) => [...allItems(Content)].filter((item) => item.Type === para_Hyperlink))
    .filter((item) => newName((item as ParaHyperlink).Anchor) !== undefined);
  for (const link of links as ParaHyperlink[]) {
    const renewed = link.createLike();
    renewed.Anchor = newName(link.Anchor)!;
    const items = [...link.Content];
    link.RemoveFromContent(0, items.length);
    for (const [index, item] of items.entries()) renewed.AddToContent(index, item);
    link.replaceBy(renewed);
  }
  const words = wordsOfCodes(paragraphs).filter((word) => newName(textOf(word)) !== undefined);
  const led = new Set(
    [...links.map((link) => (link as ParaHyperlink).Anchor), ...words.map(textOf)].map((name) => name.toLowerCase()),
  );
  // From the end: the places before it stay as they are.
  for (const word of words.reverse()) {
    for (const { run, index } of word.toReversed()) run.RemoveFromContent(index, 1);
    word[0]!.run.AddInstrText(newName(textOf(word))!, word[0]!.index);
  }
  return led;
}
