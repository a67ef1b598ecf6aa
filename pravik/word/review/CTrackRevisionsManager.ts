import { c_oKweRevisionsChangeType as kinds } from '../../common/base/codes/textFormatting.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import { isOfCurrentUser, isSamePerson } from '../../common/formatting/ReviewInfo.ts';
import { whenFree } from '../../common/view/whenFree.ts';
import { textAround } from '../content/textAround.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import { changeOfSection } from './CParagraphRevisionsChangesChecker.ts';
import type { CRevisionsChange } from './CRevisionsChange.ts';
import { changesAtCursor } from './changesAtCursor.ts';
import type { RevisionsManager } from './reviewServices.ts';
import { type MoveMarks, type ProcessedTrackMove, trackedMoves } from './trackedMoves.ts';

/** What one slice of gathering may take. */
const sliceCount = 500;
const sliceTime = 4;

const none: CRevisionsChange[] = [];

/** A place in the list of an element's changes. */
export interface ListedPlace {
  readonly element: BlockElement;
  readonly index: number;
}

const groups = [trackedMoves, changesAtCursor] as const;
export interface CTrackRevisionsManager extends MethodsIn<typeof groups> {}

/**
 * The list of all tracked changes. Paragraphs and tables that somebody has changed are looked through when the page has
 * time; who needs their changes at once has them completed first.
 */
export class CTrackRevisionsManager implements RevisionsManager {
  readonly LogicDocument: CDocument;
  /** Elements whose changes must be gathered anew. */
  private readonly waiting = new Set<BlockElement>();
  private isAsked = false;
  private lastSection: CRevisionsChange | undefined = undefined;
  /** By the ids of elements, of which some may have left the document. */
  readonly Changes = new Map<string, CRevisionsChange[]>();
  /** The change that the person has come to. */
  CurChange: CRevisionsChange | null = null;
  /** What was selected when the person came to it. */
  currentPlace: DocumentPosition = [];
  SelectedChanges: CRevisionsChange[] = [];
  PrevSelectedChanges: CRevisionsChange[] = [];
  PrevShowChanges = true;
  MoveId = 1;
  readonly MoveMarks = new Map<string, MoveMarks>();
  ProcessMove: ProcessedTrackMove | null = null;
  SkipPreDeleteMoveMarks = false;

  constructor(document: CDocument) {
    this.LogicDocument = document;
  }

  // Gathering

  /** What is tracked in the element may have changed. */
  CheckElement(element: BlockElement): void {
    this.waiting.add(element);
    if (this.isAsked) return;
    this.isAsked = true;
    whenFree(() => {
      this.isAsked = false;
      this.ContinueTrackRevisions();
    });
  }
  IsAllChecked(): boolean {
    return this.waiting.size === 0;
  }

  ContinueTrackRevisions(isComplete = false): void {
    if (this.IsAllChecked()) return;
    this.gather(isComplete);
    this.LogicDocument.UpdateInterface();
  }

  /** Looks through some of the waiting elements, or through all. */
  gather(isComplete = false): void {
    const end = performance.now() + sliceTime;
    let count = 0;
    for (const element of this.waiting) {
      this.checkNow(element);
      if (!isComplete && (++count >= sliceCount || performance.now() > end)) break;
    }
    const [next] = this.waiting;
    if (next) this.CheckElement(next);
  }

  private checkNow(element: BlockElement): void {
    this.waiting.delete(element);
    this.Changes.delete(element.Id);
    element.CheckRevisionsChanges(this);
  }

  CompleteTrackChanges(): void {
    if (!this.IsAllChecked()) this.gather(true);
  }
  /** Whether records of their changes that somebody holds may be out of date by it. */
  CompleteTrackChangesForElements(elements: readonly BlockElement[]): boolean {
    const waiting = elements.filter((element) => this.waiting.has(element));
    const isAnyKnown = waiting.some(({ Id }) => this.Changes.has(Id));
    for (const element of waiting) this.checkNow(element);
    return isAnyKnown;
  }

  AddChange(elementId: string, change: CRevisionsChange): void {
    const changes = this.Changes.get(elementId);
    if (changes) changes.push(change);
    else this.Changes.set(elementId, [change]);
  }
  GetElementChanges(elementId: string): readonly CRevisionsChange[] {
    const changes = this.Changes.get(elementId) ?? none;
    const last = this.findLastSectionChange();
    return last?.GetElement()?.Id === elementId ? [...changes, last] : changes;
  }

  /** The document's own section ends with its last paragraph, whichever that is now. */
  private findLastSectionChange(): CRevisionsChange | null {
    const { SectPr, Content } = this.LogicDocument;
    const paragraph = Content.at(-1);
    if (!SectPr.PrChange || !paragraph?.IsParagraph()) return null;
    const known = this.lastSection;
    const isKnown = known?.GetElement() === paragraph && known.GetValue() === SectPr.PrChange;
    this.lastSection = changeOfSection(paragraph as Paragraph, SectPr, isKnown ? known : undefined);
    return this.lastSection;
  }

  // Questions about all changes

  /** Elements of the document with changes; the others may come back by undo. */
  *changedElements(): Generator<[BlockElement, readonly CRevisionsChange[]]> {
    const last = this.findLastSectionChange();
    if (last) yield [last.GetElement()!, [last]];
    for (const changes of this.Changes.values()) {
      const element = changes[0]?.GetElement();
      if (element?.IsUseInDocument()) yield [element, changes];
    }
  }
  getAllChanges(): CRevisionsChange[] {
    return Array.from(this.changedElements(), ([, changes]) => changes).flat();
  }
  Have_Changes(): boolean {
    return !this.changedElements().next().done;
  }
  HaveOtherUsersChanges(): boolean {
    for (const [, changes] of this.changedElements())
      if (changes.some((change) => !isOfCurrentUser(change))) return true;
    return false;
  }

  /** The texts in which something is tracked: the document's own, headers, footers, notes and those of drawings. */
  Get_AllChangesLogicDocuments(): Record<string, true> {
    const contents: Record<string, true> = {};
    for (const [element] of this.changedElements()) {
      const content = textAround(element);
      if (content) contents[content.Id] = true;
    }
    return contents;
  }

  /**
   * Of a paragraph that somebody has added or removed as a whole, the change of its end: it is settled with that of the text.
   * Elsewhere, other text would join the next paragraph unasked.
   */
  findEndOf(change: CRevisionsChange): CRevisionsChange | null {
    const kind = endKinds[change.GetType()];
    const [element, from, to] = [change.GetElement(), change.GetStartPos(), change.GetEndPos()];
    if (kind === undefined || !element?.IsParagraph()) return null;
    if (!from || !to || typeof from === 'number' || typeof to === 'number') return null;
    const end = this.GetElementChanges(element.Id).find((one) => one.GetType() === kind && isSamePerson(one, change));
    if (!end) return null;
    const paragraph = element as Paragraph;
    const others = [
      ...paragraph.partsBetween(paragraph.Get_StartPos(), from),
      ...paragraph.partsBetween(to, paragraph.Get_EndPos(false)),
    ];
    return others.every((part) => part.from === part.to) ? end : null;
  }

  // What settling touches

  GetChangeRelatedParagraphs(change: CRevisionsChange, isAccepted: boolean): BlockElement[] {
    const related = new Set<BlockElement>();
    const end = this.findEndOf(change);
    const simple = change.IsComplexChange() ? change.GetSimpleChanges() : [change, ...(end ? [end] : [])];
    this.addRelated(related, simple, isAccepted);
    return [...related];
  }
  Get_AllChangesRelatedParagraphs(isAccepted: boolean): BlockElement[] {
    const related = new Set<BlockElement>();
    for (const [, changes] of this.changedElements()) this.addRelated(related, changes, isAccepted);
    return [...related];
  }
  Get_AllChangesRelatedParagraphsBySelectedParagraphs(
    paragraphs: readonly Paragraph[],
    isAccepted: boolean,
  ): BlockElement[] {
    const related = new Set<BlockElement>();
    for (const paragraph of paragraphs) {
      const changes = this.GetElementChanges(paragraph.Id);
      if (!changes.length) continue;
      related.add(paragraph);
      const next = paragraph.Get_DocumentNext();
      if (paragraph.Selection_CheckParaEnd() && changes.some((change) => joins(change, isAccepted)) && isText(next))
        related.add(next);
    }
    return [...related];
  }

  private addRelated(into: Set<BlockElement>, changes: readonly CRevisionsChange[], isAccepted: boolean): void {
    for (const change of changes) {
      const element = change.GetElement();
      if (!element?.IsUseInDocument()) continue;
      into.add(element);
      const next = element.Parent?.Content[element.Index + 1];
      if (joins(change, isAccepted) && isText(next)) into.add(next);
    }
  }

  // The way from change to change

  GetCurrentChange(): CRevisionsChange | null {
    return this.CurChange;
  }
  /** The change whose text is selected now. */
  SetCurrentChange(change: CRevisionsChange | null): void {
    this.CurChange = change;
    this.currentPlace = change ? this.LogicDocument.getSelectedPlaces() : [];
  }
  ClearCurrentChange(): void {
    this.CurChange = null;
  }

  /** The next change behind the current one or the cursor, or behind one that has been settled meanwhile. */
  GetNextChange(from?: ListedPlace | null): CRevisionsChange | null {
    return this.step(1, from);
  }
  /** Where a change stands: once it is settled, the next one stands there. */
  placeInList(change: CRevisionsChange | null): ListedPlace | null {
    const first = change?.IsComplexChange() ? change.GetSimpleChanges()[0] : change;
    const element = first?.GetElement();
    return element ? { element, index: this.GetElementChanges(element.Id).indexOf(first!) } : null;
  }
  GetPrevChange(): CRevisionsChange | null {
    return this.step(-1);
  }

  /**
   * Behind the last change of the document comes the first one. A move counts where it begins: other changes may stand
   * between its marks.
   */
  private step(direction: number, from?: ListedPlace | null): CRevisionsChange | null {
    const { LogicDocument: document } = this;
    let { element, next } = this.leave(direction, from);
    for (let isAround = false; ; ) {
      if (!next) {
        element = document.findChangedElement(direction, element);
        if (!element && !isAround) {
          isAround = true;
          element = document.findChangedElement(direction, null);
        }
        if (!element) return null;
        next = this.GetElementChanges(element.Id).at(direction > 0 ? 0 : -1)!;
      }
      const whole: CRevisionsChange = next.IsMove() ? this.CollectMoveChange(next) : next;
      if (whole === next || whole.GetSimpleChanges()[0] === next) {
        this.CurChange = whole;
        return whole;
      }
      const changes: readonly CRevisionsChange[] = this.GetElementChanges(element!.Id);
      next = changes[changes.indexOf(next) + direction];
    }
  }

  /** The element of the current change, or of the cursor, and the next change in it. */
  private leave(
    direction: number,
    from?: ListedPlace | null,
  ): { element: BlockElement | null; next?: CRevisionsChange } {
    if (from && from.index >= 0 && from.element.IsUseInDocument()) {
      this.CompleteTrackChangesForElements([from.element]);
      return { element: from.element, next: this.GetElementChanges(from.element.Id)[from.index] };
    }
    const { CurChange: current, LogicDocument: document } = this;
    const last = current?.IsComplexChange() ? current.GetSimpleChanges()[0] : current;
    const element = last?.GetElement() ?? document.GetCurrentParagraph(true);
    if (!element?.IsUseInDocument()) return { element: null };
    this.CompleteTrackChangesForElements([element]);
    const changes = this.GetElementChanges(element.Id);
    const index = last ? changes.indexOf(last) : -1;
    if (index >= 0) return { element, next: changes[index + direction] };
    const cursor = element.IsParagraph() ? (element as Paragraph).Get_ParaContentPos() : null;
    const isAhead = ({ StartPos: start, EndPos: end }: CRevisionsChange): boolean => {
      if (!cursor || !start || !end || typeof start === 'number' || typeof end === 'number') return false;
      return direction > 0 ? start.Compare(cursor) >= 0 : end.Compare(cursor) <= 0;
    };
    return { element, next: direction > 0 ? changes.find(isAhead) : changes.findLast(isAhead) };
  }
}

const endKinds: Readonly<Record<number, number>> = {
  [kinds.TextAdd]: kinds.ParaAdd,
  [kinds.TextRem]: kinds.ParaRem,
};

/** Whether settling the change joins its paragraph with the next one. */
const joins = (change: CRevisionsChange, isAccepted: boolean): boolean =>
  change.GetType() === (isAccepted ? kinds.ParaRem : kinds.ParaAdd);

const isText = (element: BlockElement | null | undefined): element is BlockElement => element?.IsParagraph() === true;

addMethods(CTrackRevisionsManager, groups);
