import { para_Hyperlink, para_InstrText } from '../../common/base/codes/paraItems.ts';
import type { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';

type Word = { run: ParaRun; index: number; letter: string }[];

/** The words of the codes of fields. */
function wordsOfCodes(paragraphs: readonly Paragraph[]): Word[] {
  const words: Word[] = [[]];
  for (const paragraph of paragraphs)
    paragraph.CheckRunContent((run) => {
      for (const [index, element] of run.Content.entries()) {
        const letter = element.Type === para_InstrText ? String.fromCodePoint(element.GetCodePoint()) : ' ';
        if (/[\s"]/.test(letter)) words.push([]);
        else words.at(-1)!.push({ run, index, letter });
      }
      return false;
    });
  return words;
}

/** Fields and links of text that is coming in, and led to one bookmark, lead to another. False where there are none. */
export function leadReferences(paragraphs: readonly Paragraph[], from: string, to: string): boolean {
  const isMeant = (name: string): boolean => name.toLowerCase() === from.toLowerCase();
  const links = paragraphs
    .flatMap(({ Content }) => [...allItems(Content)].filter((item) => item.Type === para_Hyperlink))
    .filter((item) => isMeant((item as ParaHyperlink).Anchor));
  for (const link of links as ParaHyperlink[]) {
    const led = link.createLike();
    led.Anchor = to;
    const items = [...link.Content];
    link.RemoveFromContent(0, items.length);
    for (const [index, item] of items.entries()) led.AddToContent(index, item);
    link.replaceBy(led);
  }
  const words = wordsOfCodes(paragraphs).filter((word) => isMeant(word.map(({ letter }) => letter).join('')));
  // From the end: the places before it stay as they are.
  for (const word of words.reverse()) {
    for (const { run, index } of word.toReversed()) run.RemoveFromContent(index, 1);
    word[0]!.run.AddInstrText(to, word[0]!.index);
  }
  return links.length + words.length > 0;
}
