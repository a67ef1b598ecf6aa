import { getType } from '#pravik/common/text/KweBidi.ts';
import { runDirections } from '#pravik/common/text/runDirections.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { textOrder } from './propertyOrder.ts';

const isText = ({ name }: XmlElement): boolean => name === 'w:t' || name === 'w:delText';

/** The runs of a paragraph that are a text alone, with what holds them. */
const textRuns = (parent: XmlElement): { parent: XmlElement; run: XmlElement; text: string }[] =>
  parent.children.flatMap((child) => {
    if (child.name !== 'w:r') return textRuns(child);
    const [text, ...others] = child.children.filter(({ name }) => name !== 'w:rPr');
    return text && isText(text) && others.length === 0 ? [{ parent, run: child, text: text.text }] : [];
  });

/** A part of a run, which runs as it is told. */
function partOf(run: XmlElement, { text, isRtl }: DirectedText): XmlElement {
  const look = run.children.find(({ name }) => name === 'w:rPr')?.children ?? [];
  const place = ({ name }: XmlElement): number => textOrder.indexOf(name);
  const own = look.filter(({ name }) => name !== 'w:rtl');
  const all = isRtl ? [...own, xml('w:rtl')].sort((a, b) => place(a) - place(b)) : own;
  const letters = xml(run.children.find(isText)!.name, { 'xml:space': 'preserve' }, text);
  return xml('w:r', {}, all.length ? xml('w:rPr', {}, all) : [], letters);
}

export interface DirectedText {
  readonly text: string;
  readonly isRtl: boolean;
}

/** The texts of a paragraph in pieces that run one way each. */
function piecesOf(texts: readonly string[], isRtl: boolean): DirectedText[][] {
  // Most texts have no such letters.
  if (!isRtl && !texts.some((text) => /[^\0-\u058f]/.test(text))) return texts.map((text) => [{ text, isRtl }]);
  const codes = texts.flatMap((text) => Array.from(text, (letter) => letter.codePointAt(0)!));
  const types = codes.map(getType);
  const directions = runDirections(types, codes, isRtl);
  let at = 0;
  return texts.map((text) => {
    const pieces: { text: string; isRtl: boolean }[] = [];
    for (const letter of text) {
      const own = directions[at++]!;
      const last = pieces.at(-1);
      if (last?.isRtl === own) last.text += letter;
      else pieces.push({ text: letter, isRtl: own });
    }
    return pieces;
  });
}

/** A line in pieces that run one way each. */
export const directedText = (line: string, isRtl: boolean): readonly DirectedText[] => piecesOf([line], isRtl)[0]!;

/** Says of each text in a new paragraph whether it runs from right to left, blanks and signs included. */
export function markDirections(paragraph: XmlElement, isRtl: boolean): XmlElement {
  const runs = textRuns(paragraph);
  const pieces = piecesOf(
    runs.map(({ text }) => text),
    isRtl,
  );
  for (const [index, { parent, run }] of runs.entries()) {
    const parts = pieces[index]!;
    if (!parts.some((part) => part.isRtl)) continue;
    parent.children.splice(parent.children.indexOf(run), 1, ...parts.map((part) => partOf(run, part)));
  }
  return paragraph;
}
