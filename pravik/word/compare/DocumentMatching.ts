import { leastOfAdded } from './compareTexts.ts';
import { Diff } from './Diff.ts';
import type { DocumentNode } from './documentTree.ts';
import type { Matching } from './treeNodes.ts';

/** Which parts of two documents belong together. */
export class PartnerStore implements Matching<DocumentNode> {
  private readonly partners = new Map<DocumentNode, DocumentNode>();

  get(node: DocumentNode): DocumentNode | undefined {
    return this.partners.get(node);
  }
  put(first: DocumentNode, second: DocumentNode): void {
    this.partners.set(first, second);
    this.partners.set(second, first);
  }
}

/** The part of their words that two texts must share to be versions of one. */
const alike = 0.4;
/** So many pairs are looked at closely; what is left of larger changes is replaced as a whole. */
const mostLooks = 300_000;

/** Whether two texts share enough of their words. */
function isAlike({ words: first }: DocumentNode, { words: second }: DocumentNode, least = alike): boolean {
  const needed = (least * (first.total + second.total)) / 2;
  const [small, large] = first.total <= second.total ? [first, second] : [second, first];
  if (small.total < needed) return false;
  let common = 0;
  for (const [word, count] of small.counts) common += Math.min(count, large.counts.get(word) ?? 0);
  return common >= needed;
}

/**
 * What two people have added each is no version of the other, however much alike, unless it is the same. Where only one text
 * tells who has added it, the other may be what came of that.
 */
function areOfTwo(first: DocumentNode, second: DocumentNode): boolean {
  const writers = [first.writer, second.writer];
  if (writers[0] === writers[1] || first.text === second.text) return false;
  return !writers.includes(null) || !isAlike(first, second, leastOfAdded);
}

const canPair = (first: DocumentNode, second: DocumentNode): boolean => {
  if (first.kind !== second.kind) return false;
  if (first.kind === 'row') return first.children.length === second.children.length && !areOfTwo(first, second);
  // A cell stands for its column.
  if (first.kind === 'cell') return first.childidx === second.childidx;
  if (first.edge !== second.edge) return false;
  if (first.kind === 'field') return first.fieldCode === second.fieldCode;
  return first.kind !== 'control' || first.as('control').Pr.Tag === second.as('control').Pr.Tag;
};

/** Finds the parts of two documents that are the same, then those that are versions of each other. */
export class DocumentMatching extends Diff<DocumentNode, PartnerStore> {
  private looks = 0;

  match(): PartnerStore {
    const matching = new PartnerStore();
    matching.put(this.first, this.second);
    this.matchContent(matching);
    this.matchStructure(matching);
    while (this.matchRest(matching));
    return matching;
  }

  protected isContent({ kind, text, children }: DocumentNode): boolean {
    return (kind === 'field' && !children.length) || (kind === 'paragraph' && text !== '');
  }
  protected equalContent(first: DocumentNode, second: DocumentNode): boolean {
    return first.kind === second.kind && first.text === second.text;
  }
  protected equalStructure(first: DocumentNode, second: DocumentNode): boolean {
    if (first.depth !== second.depth || !canPair(first, second) || ++this.looks > mostLooks) return false;
    return isAlike(first, second) && !areOfTwo(first, second);
  }
  protected collectBones(node: DocumentNode): DocumentNode[] {
    const bones: DocumentNode[] = [];
    const add = (one: DocumentNode): void => {
      // Cells come with their row; a field that shows no paragraphs of its own is the same or another one.
      if (one.kind !== 'cell' && (one.kind !== 'field' || one.children.length)) bones.push(one);
    };
    add(node);
    node.forEachDescendant(add);
    return bones;
  }

  /** Parts belong together only where all that is around them does. */
  protected matchingCheckAncestors(first: DocumentNode, second: DocumentNode, matching: PartnerStore): boolean {
    let [a, b]: [DocumentNode | null, DocumentNode | null] = [first, second];
    for (; a && b; [a, b] = [a.par, b.par]) {
      const partner = matching.get(a);
      if (partner === b) return a !== first;
      if (partner || matching.get(b) || !canPair(a, b)) return false;
    }
    return false;
  }

  protected matchingPutAncestors(first: DocumentNode, second: DocumentNode, matching: PartnerStore): void {
    let [a, b]: [DocumentNode | null, DocumentNode | null] = [first, second];
    for (; a && b && matching.get(a) !== b; [a, b] = [a.par, b.par]) {
      matching.put(a, b);
      if (a.kind === 'row') for (const [index, cell] of a.children.entries()) matching.put(cell, b.children[index]!);
      if (a.kind === 'field' && a.children.length)
        for (const edge of [0, -1]) matching.put(a.children.at(edge)!, b.children.at(edge)!);
    }
  }

  /**
   * Changed rows stay in their places, and so does the only text of a cell, however much it has changed. A text ends with a
   * paragraph, which can't be removed: its last paragraphs are one.
   */
  private matchRest(matching: PartnerStore): boolean {
    const pairs: [DocumentNode, DocumentNode][] = [];
    this.forEachUnmatchedSequenceOfSiblings(
      matching,
      this.first.children,
      this.second.children,
      (own, others, next) => {
        const [last, otherLast] = [own.at(-1), others.at(-1)];
        if (!last || !otherLast) return;
        const isSameLength = own.length === others.length;
        if (last.kind === 'row') {
          if (isSameLength) for (const [index, row] of own.entries()) pairs.push([row, others[index]!]);
        } else if (!next && last.kind === 'paragraph' && otherLast.kind === 'paragraph') pairs.push([last, otherLast]);
        else if (isSameLength && own.length === 1 && last.text === '') pairs.push([last, otherLast]);
      },
    );
    let isFound = false;
    for (const [first, second] of pairs) {
      if (!this.matchingCheckAncestors(first, second, matching)) continue;
      this.matchingPutAncestors(first, second, matching);
      isFound = true;
    }
    return isFound;
  }
}
