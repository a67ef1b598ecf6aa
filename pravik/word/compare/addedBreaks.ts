import { reviewtype_Add } from '../../common/base/codes/textFormatting.ts';
import type { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { compareTexts } from './compareTexts.ts';
import type { DocumentNode } from './documentTree.ts';
import { isFiller, type TextSymbol } from './textSymbols.ts';
import type { Matching } from './treeNodes.ts';

// Who parts a paragraph while changes are tracked adds no more than its mark. Where one document tells of that, the paragraph
// of the other one is parted in the same place, by the same person: then its halves are versions of theirs.

/** Who has added the mark of a paragraph. */
export function breakerOf(node: DocumentNode | undefined): ReviewInfo | undefined {
  const mark = node?.kind === 'paragraph' ? node.as('paragraph').GetParaEndRun() : null;
  return mark?.GetReviewType() === reviewtype_Add ? mark.GetReviewInfo() : undefined;
}

/** The neighbours that were one paragraph before somebody parted it, as far as they belong to no other one. */
function partsOf(node: DocumentNode, matching: Matching<DocumentNode>): DocumentNode[] {
  const siblings = node.par!.children;
  const isFree = (other: DocumentNode | undefined): boolean => other?.kind === 'paragraph' && !matching.get(other);
  let [start, end] = [node.childidx, node.childidx];
  while (breakerOf(siblings[start - 1]) && isFree(siblings[start - 1])) start--;
  while (breakerOf(siblings[end]) && isFree(siblings[end + 1])) end++;
  return siblings.slice(start, end + 1);
}

/** How many words two texts share. */
const countShared = (own: readonly TextSymbol[], others: readonly TextSymbol[]): number =>
  compareTexts(own, others).filter((step) => step.kind === 'keep' && !isFiller(step.own)).length;

/** Where the own text goes on behind so many symbols of the other one; nothing at its edges. */
function placeOf(own: readonly TextSymbol[], others: readonly TextSymbol[], count: number): TextSymbol | undefined {
  let isBehindText = false;
  let at = 0;
  for (const step of compareTexts(own, others)) {
    if (step.kind === 'keep') {
      if (at >= count) return isBehindText ? step.own : undefined;
      isBehindText = true;
    }
    at += step.kind === 'insert' ? step.others.length : Number(step.kind === 'keep');
  }
  return undefined;
}

/** Answers whether any paragraph was parted. `addBehind` puts the second half of one into its text. */
export function takeBreaks(
  own: DocumentNode,
  matching: Matching<DocumentNode>,
  addBehind: (paragraph: Paragraph, next: Paragraph) => void,
): boolean {
  const found: [DocumentNode, DocumentNode[]][] = [];
  own.forEachDescendant((node) => {
    const partner = node.kind === 'paragraph' ? matching.get(node) : undefined;
    const parts = partner ? partsOf(partner, matching) : [];
    if (!partner || parts.length < 2) return;
    // New paragraphs beside the other one may say something like it.
    const all = parts.flatMap(({ symbols }) => symbols);
    if (countShared(node.symbols, all) > countShared(node.symbols, partner.symbols)) found.push([node, parts]);
  });
  let isParted = false;
  for (const [node, parts] of found.reverse()) {
    const paragraph = node.as('paragraph');
    const others = parts.flatMap(({ symbols }) => symbols);
    // From the last on, so that the places before stay what they are.
    for (let index = parts.length - 2; index >= 0; index--) {
      const count = parts.slice(0, index + 1).reduce((sum, { symbols }) => sum + symbols.length, 0);
      const piece = placeOf(node.symbols, others, count)?.pieces[0];
      const path = piece && paragraph.Get_PosByElement(piece.run);
      if (!path) continue;
      path.Add(piece.from);
      const next = paragraph.Split(null, path);
      addBehind(paragraph, next);
      paragraph.GetParaEndRun()!.SetReviewTypeWithInfo(reviewtype_Add, breakerOf(parts[index])!.Copy());
      isParted = true;
    }
  }
  return isParted;
}
