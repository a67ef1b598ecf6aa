import { para_FieldChar } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Add } from '../../common/base/codes/textFormatting.ts';
import type { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { ParaFieldChar } from '../fields/ParaFieldChar.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableRow } from '../table/CTableRow.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import { writerOf } from './changedWords.ts';
import { type MarkPlace, type NamePicture, type ReadText, SymbolReader, type TextSymbol } from './textSymbols.ts';
import type { TreeNode } from './treeNodes.ts';
import { withWholeNumbers } from './wholeNumbers.ts';

/** How a text is read for a comparison. */
export interface ReadingRules {
  /** By whole words, or by single characters. */
  readonly isByWords: boolean;
  readonly namePicture: NamePicture;
}

interface NodeElements {
  /** Blocks one below the other: a document, a note, the text of a cell. */
  text: null;
  paragraph: Paragraph;
  table: CTable;
  row: CTableRow;
  cell: CTableCell;
  control: CBlockLevelSdt;
  /** Paragraphs and what else a field shows that goes over several of them, like a table of contents. */
  field: readonly BlockElement[];
}
type Kind = keyof NodeElements;

/** How often each word stands in a text, and how many there are. */
interface WordCounts {
  readonly counts: ReadonlyMap<string, number>;
  readonly total: number;
}

/** A part of a document in a comparison. */
export class DocumentNode implements TreeNode<DocumentNode> {
  readonly kind: Kind;
  readonly par: DocumentNode | null;
  readonly childidx: number;
  readonly depth: number;
  readonly children: DocumentNode[] = [];
  private readonly element: NodeElements[Kind];
  private readonly rules: ReadingRules;
  private readItems: ReadText | null = null;
  private readText: string | null = null;
  private readWords: WordCounts | null = null;

  constructor(kind: Kind, element: NodeElements[Kind], par: DocumentNode | null, rules: ReadingRules) {
    this.kind = kind;
    this.element = element;
    this.par = par;
    this.rules = rules;
    this.depth = par ? par.depth + 1 : 0;
    this.childidx = par ? par.children.length : 0;
    par?.children.push(this);
  }

  as<Own extends Kind>(kind: Own): NodeElements[Own] {
    if (this.kind !== kind) throw new Error(`A ${this.kind} is no ${kind}`);
    return this.element as NodeElements[Own];
  }

  /** What it puts into the text around it. */
  get blocks(): readonly BlockElement[] {
    return this.kind === 'field' ? this.as('field') : [this.element as BlockElement];
  }

  forEachDescendant(callback: (node: DocumentNode) => void, context?: unknown): void {
    for (const child of this.children) {
      callback.call(context, child);
      child.forEachDescendant(callback, context);
    }
  }

  private read(): ReadText {
    if (!this.readItems) {
      const { isByWords, namePicture } = this.rules;
      const items = this.kind === 'paragraph' ? this.as('paragraph').Content : [];
      const text = new SymbolReader(isByWords, namePicture).read(items);
      this.readItems = isByWords ? withWholeNumbers(text) : text;
    }
    return this.readItems;
  }
  get symbols(): readonly TextSymbol[] {
    return this.read().symbols;
  }
  get marks(): readonly MarkPlace[] {
    return this.read().marks;
  }

  /** All that it says, without its look. */
  get text(): string {
    if (this.readText === null) {
      const inner =
        this.kind === 'paragraph'
          ? this.symbols.map(({ key }) => key)
          : this.kind === 'field' && !this.children.length
            ? treeOf(this.as('field'), this.rules, false).children.map(({ text }) => text)
            : this.children.map(({ text }) => text);
      this.readText = inner.join(this.kind === 'paragraph' ? '' : '\n');
    }
    return this.readText;
  }

  /** Who has added all of it while changes were tracked. */
  get writer(): string | null {
    if (this.kind === 'row') {
      const row = this.as('row');
      return row.GetReviewType() === reviewtype_Add ? row.GetReviewInfo().UserName : null;
    }
    const writers = this.kind === 'paragraph' ? this.symbols.map(writerOf) : this.children.map(({ writer }) => writer);
    return writers.every((writer) => writer === writers[0]) ? (writers[0] ?? null) : null;
  }

  /** The first and the last paragraph of a field hold it: they are versions of those of another one, or of none. */
  get edge(): 'first' | 'last' | null {
    const { par, childidx } = this;
    if (par?.kind !== 'field') return null;
    return childidx === 0 ? 'first' : childidx === par.children.length - 1 ? 'last' : null;
  }

  /** What a field over several paragraphs shows. */
  get fieldCode(): string {
    return this.children[0]?.symbols.find(({ isHalfField }) => isHalfField)?.key ?? '';
  }

  /** What somebody has written: what empty controls say is in none of their filled versions. */
  private get written(): string {
    if (this.kind === 'paragraph')
      return this.symbols.some(({ isPrompt }) => isPrompt)
        ? this.symbols.map(({ key, isPrompt }) => (isPrompt ? '' : key)).join('')
        : this.text;
    return this.children.length ? this.children.map((child) => child.written).join('\n') : this.text;
  }

  get words(): WordCounts {
    if (!this.readWords) {
      const counts = new Map<string, number>();
      const words = this.written.match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];
      for (const word of words) counts.set(word, (counts.get(word) ?? 0) + 1);
      this.readWords = { counts, total: words.length };
    }
    return this.readWords;
  }
}

/** How many fields are open behind a block that were not before it. */
function openedFields(block: BlockElement): number {
  let depth = 0;
  block.CheckRunContent((run) => {
    for (const element of run.Content) {
      if (element.Type !== para_FieldChar) continue;
      if ((element as ParaFieldChar).IsBegin()) depth++;
      else if ((element as ParaFieldChar).IsEnd()) depth--;
    }
    return false;
  });
  return depth;
}

/** The number of blocks that a field beginning in the first one goes over; 1 without such a field. */
function lengthOfField(blocks: readonly BlockElement[], start: number): number {
  let depth = openedFields(blocks[start]!);
  for (let end = start + 1; depth > 0 && end < blocks.length; end++) {
    depth += openedFields(blocks[end]!);
    if (depth <= 0) return end + 1 - start;
  }
  return 1;
}

/** Whether a field has one paragraph to begin and one to end in, and no other such field in it. */
function isPlainField(blocks: readonly BlockElement[]): boolean {
  const isEdge = (block: BlockElement, depth: number): boolean => block.IsParagraph() && openedFields(block) === depth;
  return (
    isEdge(blocks[0]!, 1) &&
    isEdge(blocks.at(-1)!, -1) &&
    blocks.slice(1, -1).every((block) => openedFields(block) === 0)
  );
}

function addBlocks(blocks: readonly BlockElement[], par: DocumentNode, rules: ReadingRules, isJoining = true): void {
  for (let at = 0; at < blocks.length; at++) {
    const block = blocks[at]!;
    const length = isJoining ? lengthOfField(blocks, at) : 1;
    if (length > 1) {
      const parts = blocks.slice(at, at + length);
      const field = new DocumentNode('field', parts, par, rules);
      if (isPlainField(parts)) addBlocks(parts, field, rules, false);
      at += length - 1;
    } else if (block.IsParagraph()) new DocumentNode('paragraph', block as Paragraph, par, rules);
    else if (block.IsTable()) {
      const table = new DocumentNode('table', block as CTable, par, rules);
      for (const row of (block as CTable).Content) {
        const rowNode = new DocumentNode('row', row, table, rules);
        for (const cell of row.Content)
          addBlocks(cell.Content.Content, new DocumentNode('cell', cell, rowNode, rules), rules);
      }
    } else if (block.IsBlockLevelSdt())
      addBlocks(
        (block as CBlockLevelSdt).Content.Content,
        new DocumentNode('control', block as CBlockLevelSdt, par, rules),
        rules,
      );
  }
}

/** A document as a tree, of blocks, table rows and cells. */
export function treeOf(blocks: readonly BlockElement[], rules: ReadingRules, isJoining = true): DocumentNode {
  const root = new DocumentNode('text', null, null, rules);
  addBlocks(blocks, root, rules, isJoining);
  return root;
}
