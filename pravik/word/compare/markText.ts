import { c_oSerProp_rPrType } from '../../common/base/codes/binary/documentProperties.ts';
import { para_InlineLevelSdt, para_Math } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Add, reviewtype_Common, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import type { KeptItem } from '../../common/base/records/keptItems.ts';
import type { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { TrackedRecord } from '../../common/formatting/TrackedRecord.ts';
import { CLang } from '../../common/formatting/text/CLang.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { hasJoinedWords } from '../../common/text/scripts.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import type { CParagraphContentBase, ParagraphItemParent } from '../paragraph/items/CParagraphContentBase.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { Clash } from './clashes.ts';
import type { TextStep } from './compareTexts.ts';
import { type Box, isText, lengthOf, type MarkPlace, type Piece, type TextSymbol } from './textSymbols.ts';

/** How the differences are written into the document. */
export interface Marking {
  /** Who has made them, and when. */
  readonly author: ReviewInfo;
  /** The other document's own tracked changes come along as they are. */
  readonly isCombining: boolean;
  /** The open document is the newer version of the two. */
  readonly isOwnNewer?: boolean;
  /** Bookmarks that this document lacks or has elsewhere, by their ids. They come also around words that both texts have. */
  readonly newBookmarks?: ReadonlySet<string>;
  /** Hears where both documents have replaced the same words. */
  readonly onClashes?: (clashes: readonly Clash[]) => void;
}

const reviewOf = (run: ParaRun): number => run.GetReviewType();
/** An equation comes and goes as a whole. */
export function reviewOfEquation(item: ParaMath): number {
  let review: number = reviewtype_Common;
  item.CheckRunContent((run) => {
    review = reviewOf(run);
    return run.Content.length > 0;
  });
  return review;
}

/** Documents are combined, and somebody has changed this in the first one: the second one doesn't know of it. */
export const isOwnChange = ({ isCombining }: Marking, review: number): boolean =>
  isCombining && review !== reviewtype_Common;
/** The same for a formatting. Where both were changed, that of the second one counts. */
export const isOwnFormatting = ({ isCombining }: Marking, own: TrackedRecord, other: TrackedRecord): boolean =>
  isCombining && own.HavePrChange() && !other.HavePrChange();

/** Who has given the other text a formatting that this one lacks. */
export const formattedBy = ({ ReviewInfo: own }: TrackedRecord, { author, isCombining }: Marking): ReviewInfo =>
  ((isCombining && own) || author).Copy();

/** Makes a part of a run a run of its own. */
function isolate({ run, from, to }: Piece): ParaRun {
  if (to < run.Content.length) run.Split2(to, run.Parent);
  return from > 0 ? run.Split2(from, run.Parent) : run;
}

const isAround = ({ item }: KeptItem): boolean => item === c_oSerProp_rPrType.Around;
/** A look with the language of another one, and with what stood around that in its file: nobody sees these. */
function withUnseenOf(look: CTextPr, { Lang, kept = [] }: Pick<CTextPr, 'Lang' | 'kept'>): CTextPr {
  const copy = look.Copy();
  copy.Lang = Lang.Copy();
  const all = [...(look.kept ?? []).filter((one) => !isAround(one)), ...kept.filter(isAround)];
  copy.kept = all.length ? all : undefined;
  return copy;
}
const nothingUnseen = { Lang: new CLang(), kept: undefined };

/** Whether runs look the same. Words mostly have the runs of those beside them. */
class LookComparison {
  private own: CTextPr | null = null;
  private other: CTextPr | null = null;
  private areSame = false;

  isSame(own: CTextPr, other: CTextPr): boolean {
    if (own !== this.own || other !== this.other) {
      this.areSame = withUnseenOf(own, nothingUnseen).Is_Equal(withUnseenOf(other, nothingUnseen));
      Object.assign(this, { own, other });
    }
    return this.areSame;
  }
}

/** The formatting of the other text, wherever it differs. */
function markLook(own: TextSymbol, other: TextSymbol, marking: Marking, looks: LookComparison): void {
  const sources = other.pieces.flatMap(({ run, from, to }) => Array.from({ length: to - from }, () => run));
  let end = own.pieces.reduce((sum, { from, to }) => sum + to - from, 0);
  if (sources.length !== end) return;
  for (const { run, from, to } of own.pieces.toReversed()) {
    let last = to;
    end -= to - from;
    for (let at = to - 1; at >= from; at--) {
      const source = sources[end + at - from]!;
      if (at > from && sources[end + at - 1 - from] === source) continue;
      if (!looks.isSame(run.Pr, source.Pr) && !isOwnFormatting(marking, run.Pr, source.Pr)) {
        const part = isolate({ run, from: at, to: last });
        const before = part.Pr.Copy();
        part.SetPr(withUnseenOf(source.Pr, before));
        part.SetPrChange(before, formattedBy(source.Pr, marking));
      }
      last = at;
    }
  }
}

/** Who has removed what both texts have, where the other one tells of it. */
function removedBy({ pieces, item }: TextSymbol): ReviewInfo | undefined {
  const runs = pieces.map(({ run }) => run);
  item?.CheckRunContent((run) => {
    if (run.Content.length) runs.push(run);
    return false;
  });
  return runs.every((run) => reviewOf(run) === reviewtype_Remove) ? runs[0]?.GetReviewInfo() : undefined;
}

/** Marks symbols that follow each other, but for those of which `isKept` says that their review stays. */
function markRemoved(symbols: readonly TextSymbol[], info: ReviewInfo, isKept: (review: number) => boolean): void {
  const parts: Piece[] = [];
  for (const { pieces, item } of symbols) {
    if (item && !isKept(reviewOfEquation(item))) item.Root.SetReviewTypeWithInfo(reviewtype_Remove, info.Copy());
    for (const piece of pieces) {
      if (isKept(reviewOf(piece.run))) continue;
      const last = parts.at(-1);
      if (last?.run === piece.run && last.to === piece.from) parts.splice(-1, 1, { ...last, to: piece.to });
      else parts.push(piece);
    }
  }
  for (const part of parts.reverse()) isolate(part).SetReviewTypeWithInfo(reviewtype_Remove, info.Copy());
}

/** Marks the items of a copy as added, but for what the other document tells of its own changes. */
export function markAdded(items: readonly CParagraphContentBase[], marking: Marking): void {
  // The elements of equations come and go as wholes.
  for (const item of allItems(items)) {
    if (item.Type !== para_Math) continue;
    const isMarked = marking.isCombining && item.CheckRunContent((run) => reviewOf(run) !== reviewtype_Common);
    if (!isMarked) (item as ParaMath).Root.SetReviewTypeWithInfo(reviewtype_Add, marking.author.Copy());
  }
  for (const item of items) markRunsAdded(item, marking);
}

/** What neither text has any more is no difference. The mark of a paragraph parts what is there until that is settled. */
function dropRemoved(run: ParaRun, author: ReviewInfo): void {
  if (!run.IsParaEndRun()) {
    run.Remove_FromContent(0, run.Content.length);
    run.SetReviewTypeWithInfo(reviewtype_Common);
    return;
  }
  const info = run.GetReviewInfo()!.Copy();
  info.PrevInfo = author.Copy();
  info.PrevInfo.setType(reviewtype_Add);
  info.PrevType = reviewtype_Add;
  run.SetReviewTypeWithInfo(reviewtype_Remove, info, false);
}

function markRunsAdded(copy: CParagraphContentBase, { author, isCombining }: Marking): void {
  copy.CheckRunContent((run) => {
    if (isCombining && reviewOf(run) !== reviewtype_Common) {
      if (reviewOf(run) === reviewtype_Remove) dropRemoved(run, author);
      return false;
    }
    run.SetReviewTypeWithInfo(reviewtype_Common);
    run.SetReviewTypeWithInfo(reviewtype_Add, author.Copy(), false);
    return false;
  });
}

const boxOf = ({ boxes }: TextSymbol): Box | undefined => boxes[0];

/** Copies of symbols that stand beside each other, as items of a paragraph. */
function copiesOf(symbols: readonly TextSymbol[], marking: Marking): CParagraphContentBase[] {
  const parts: (ParaMath | { run: ParaRun; from: number; to: number })[] = [];
  for (const { pieces, item } of symbols) {
    if (item) parts.push(item);
    for (const piece of pieces) {
      // What both have lost is no difference.
      if (marking.isCombining && reviewOf(piece.run) === reviewtype_Remove) continue;
      const last = parts.at(-1);
      if (last && 'run' in last && last.run === piece.run && last.to === piece.from) last.to = piece.to;
      else parts.push({ ...piece });
    }
  }
  const options = { CopyReviewPr: marking.isCombining };
  const copies = parts.map((part) =>
    'run' in part ? part.run.copyPart(part.from, part.to, options) : (part.Copy(false, options) as ParaMath),
  );
  markAdded(copies, marking);
  return copies;
}

/** The text of a link or control that is new as a whole comes in it. */
function copyWithBoxes(symbols: readonly TextSymbol[], marking: Marking): CParagraphContentBase[] {
  const copies: CParagraphContentBase[] = [];
  for (let start = 0; start < symbols.length; ) {
    const box = boxOf(symbols[start]!)?.item;
    let end = start + 1;
    while (end < symbols.length && boxOf(symbols[end]!)?.item === box) end++;
    const part = symbols.slice(start, end);
    const count = box ? lengthIn(box) : 0;
    if (box && part.reduce((sum, symbol) => sum + lengthOf(symbol), 0) === count) {
      const copy = box.Copy(false, {
        CopyReviewPr: marking.isCombining,
        SkipComments: true,
        SkipBookmarks: true,
      }) as Box['item'];
      markAdded([copy], marking);
      copies.push(copy);
    } else copies.push(...copiesOf(part, marking));
    start = end;
  }
  return copies;
}

function lengthIn(box: Box['item']): number {
  let length = 0;
  for (const item of box.Content)
    if (item.IsRun()) length += (item as ParaRun).Content.length;
    else if (item.Type === para_Math) length++;
    else if ('Content' in item) length += lengthIn(item as Box['item']);
  return length;
}

/** Puts items behind a symbol, or before the first one. */
function insertBehind(paragraph: Paragraph, before: TextSymbol | undefined, items: CParagraphContentBase[]): void {
  const [parent, at] = placeBehind(paragraph, before);
  for (const item of items.toReversed()) parent.AddToContent(at, item, true);
}

function placeBehind(paragraph: Paragraph, symbol: TextSymbol | undefined): [ParagraphItemParent, number] {
  if (!symbol) return [paragraph, 0];
  const box = boxOf(symbol)?.item;
  if (box) return [paragraph, paragraph.Content.indexOf(box) + 1];
  const piece = symbol.pieces.at(-1);
  if (piece && piece.to < piece.run.Content.length) piece.run.Split2(piece.to, piece.run.Parent);
  return [paragraph, paragraph.Content.indexOf(piece?.run ?? symbol.item!) + 1];
}

const isInSame = ({ boxes }: TextSymbol, { boxes: others }: TextSymbol): boolean =>
  boxes.length === others.length && boxes.every(({ key }, index) => key === others[index]!.key);

/** The other text has the control, and nothing in it: what that says there is no text. */
const isEmptied = (symbol: TextSymbol, [other, ...more]: readonly TextSymbol[]): boolean =>
  other?.isPrompt === true && !more.length && !symbol.isPrompt && isInSame(other, symbol);

const reviewOfSymbol = ({ pieces: [piece], item }: TextSymbol): number =>
  item ? reviewOfEquation(item) : piece ? reviewOf(piece.run) : reviewtype_Common;

/** The letters of a word that meets another one. A field tells some, too. */
const lettersOf = (symbol: TextSymbol): string =>
  isText(symbol) ? symbol.key : symbol.key.startsWith('field:') ? '0' : ' ';
function areJoined(before: TextSymbol, behind: TextSymbol): boolean {
  const [first, second] = [lettersOf(before), lettersOf(behind)];
  return !/\s$/.test(first) && /^[\p{L}\p{M}\p{N}\p{S}]/u.test(second) && !hasJoinedWords(first + second);
}

/** Something that at least one of the texts has had, and which of them have it now. */
export interface Witness {
  readonly step: TextStep;
  readonly symbol: TextSymbol;
  readonly isInOwn: boolean;
  readonly isInOther: boolean;
  /** Whether it is there when all changes have been accepted. */
  readonly isLeft: boolean;
}

export function witnessesOf(step: TextStep): Witness[] {
  if (step.kind === 'insert')
    return (step.isKnown ? [] : step.others).map((symbol) => {
      const isInOther = !removedBy(symbol);
      return { step, symbol, isInOwn: false, isInOther, isLeft: isInOther };
    });
  const { own: symbol } = step;
  const review = reviewOfSymbol(symbol);
  const isInOwn = review !== reviewtype_Remove;
  const isInOther = step.kind === 'keep' && !removedBy(step.other);
  return [
    {
      step,
      symbol,
      isInOwn,
      isInOther,
      isLeft: isInOwn && (isInOther || step.kind === 'leave' || review === reviewtype_Add),
    },
  ];
}

/**
 * What stays though each of two has removed it, because the other one has the same behind it: of "a, b, c", ", b" may go, or
 * "b, ".
 */
function saidByBoth(between: readonly Witness[]): readonly Witness[] {
  const [own, others] = [between.filter(({ isInOwn }) => isInOwn), between.filter(({ isInOther }) => isInOther)];
  const isSame = own.length === others.length && own.every(({ symbol }, at) => symbol.key === others[at]!.symbol.key);
  return isSame ? own : [];
}

/** Where the changes of two would join what stands apart in both texts. */
interface Joints {
  /** Blanks and signs that only the second text has lost, and that stay. */
  readonly staying: ReadonlySet<TextStep>;
  /** New texts that need a blank before or behind them. */
  readonly before: ReadonlySet<TextStep>;
  readonly behind: ReadonlySet<TextStep>;
}

/**
 * "5%" and "4.88%", written in the same place, are no "54.88%"; and where one has removed a word with the blank before it, and
 * the other one with that behind it, one of the two blanks stays.
 */
function findJoints(steps: readonly TextStep[]): Joints {
  const [staying, before, behind] = [new Set<TextStep>(), new Set<TextStep>(), new Set<TextStep>()];
  let last: Witness | null = null;
  let between: Witness[] = [];
  const keepSame = (): boolean => {
    const same = saidByBoth(between);
    for (const { step } of same) staying.add(step);
    return same.length > 0;
  };
  for (const next of steps.flatMap(witnessesOf)) {
    if (!next.isLeft) {
      between.push(next);
      continue;
    }
    if (!keepSame() && last && areJoined(last.symbol, next.symbol)) {
      const ends = [last, next];
      const isWanted =
        (ends.every(({ isInOwn }) => isInOwn) && !between.some(({ isInOwn }) => isInOwn)) ||
        (ends.every(({ isInOther }) => isInOther) && !between.some(({ isInOther }) => isInOther));
      const lost = between.filter(({ symbol, isInOwn, isInOther }) => {
        return isInOwn !== isInOther && isText(symbol) && !symbol.key.trim();
      });
      const areOfTwo = ends.every(({ isInOwn, isInOther }) => isInOwn !== isInOther) && last.isInOwn !== next.isInOwn;
      const blank = lost.find(({ isInOwn }) => isInOwn);
      if (!isWanted && blank) staying.add(blank.step);
      else if (!isWanted && (lost.length || areOfTwo))
        if (next.step.kind === 'insert') before.add(next.step);
        else behind.add(last.step);
    }
    last = next;
    between = [];
  }
  keepSame();
  return { staying, before, behind };
}

/** Parts a new text from the words beside it. */
function setApart(copies: CParagraphContentBase[], step: TextStep, joints: Joints): CParagraphContentBase[] {
  const runs = [...allItems(copies)].filter((item) => item.IsRun()) as ParaRun[];
  const written = runs.filter(({ Content }) => Content.length > 0);
  if (joints.before.has(step)) written[0]?.AddText(' ', 0);
  if (joints.behind.has(step)) written.at(-1)?.AddText(' ');
  return copies;
}

/** A new text within a link or control that both have goes into it, and so does one that stands between its words. */
function insertInBox(
  symbol: TextSymbol,
  next: TextSymbol | undefined,
  others: readonly TextSymbol[],
  copy: () => readonly CParagraphContentBase[],
): boolean {
  const box = symbol.boxes.at(-1);
  const piece = symbol.pieces.at(-1);
  const isBetween = box !== undefined && next !== undefined && boxOf(next)?.item === boxOf(symbol)?.item;
  if (!box || !piece || !(isBetween || others.every((other) => isInSame(other, symbol)))) return false;
  if (piece.to < piece.run.Content.length) piece.run.Split2(piece.to, piece.run.Parent);
  const at = piece.run.GetPosInParent();
  const parent = piece.run.Parent;
  if (!parent || at < 0) return false;
  for (const one of copy().toReversed()) parent.AddToContent(at + 1, one, true);
  return true;
}

/** Parts new text where marks stand in it, so that each comes to its place. Links and controls stay whole. */
function partAtMarks(steps: readonly TextStep[], marks: readonly MarkPlace[]): readonly TextStep[] {
  if (!marks.length) return steps;
  let end = 0;
  return steps.flatMap((step): TextStep | TextStep[] => {
    if (step.kind === 'keep') end++;
    if (step.kind !== 'insert') return step;
    const { others } = step;
    const start = end;
    end += others.length;
    const canPart = (at: number): boolean => {
      const box = others[at - 1] && boxOf(others[at - 1]!)?.item;
      return at > 0 && at < others.length && (!box || box !== boxOf(others[at]!)?.item);
    };
    const cuts = [...new Set(marks.map(({ at }) => at - start))].filter(canPart).sort((a, b) => a - b);
    return [0, ...cuts].map((from, index) => ({ ...step, others: others.slice(from, cuts[index]) }));
  });
}

const isControl = (item: Box['item']): boolean => item.Type === para_InlineLevelSdt;
const controlsAround = ({ boxes }: TextSymbol): CInlineLevelSdt[] =>
  boxes.flatMap(({ item }) => (isControl(item) ? (item as unknown as CInlineLevelSdt) : []));

/** What becomes of the controls of a paragraph: each is as full or empty as in the other text, or goes. */
class ControlChanges {
  /** Those that the other text has, too. */
  private readonly kept = new Set<CInlineLevelSdt>();
  private readonly changed = new Set<CInlineLevelSdt>();
  private readonly filled = new Set<TextSymbol>();

  keep(symbol: TextSymbol): void {
    for (const control of controlsAround(symbol)) this.kept.add(control);
  }
  /** New text has come behind a symbol. It takes the place of what an empty control says. */
  fill(symbol: TextSymbol, others: readonly TextSymbol[]): void {
    this.keep(symbol);
    for (const control of controlsAround(symbol)) this.changed.add(control);
    if (!symbol.isPrompt || others[0]?.isPrompt || this.filled.has(symbol)) return;
    this.filled.add(symbol);
    controlsAround(symbol).at(-1)!.SetShowingPlcHdr(false);
    for (const { run, from, to } of symbol.pieces.toReversed()) run.Remove_FromContent(from, to - from);
  }
  isFilled = (symbol: TextSymbol): boolean => this.filled.has(symbol);

  settle(steps: readonly TextStep[]): void {
    for (const step of steps)
      if (step.kind === 'remove')
        for (const control of controlsAround(step.own)) {
          this.changed.add(control);
          if (!this.kept.has(control)) control.leaveWithText();
        }
    for (const control of this.changed) {
      control.followSign();
      control.followWrittenDay();
    }
  }
}

/**
 * Writes the differences of two texts into the first one, as tracked changes; comments and bookmarks of the second one come
 * to where their text is now.
 */
export function markText(
  paragraph: Paragraph,
  given: readonly TextStep[],
  marking: Marking,
  marks: readonly MarkPlace[] = [],
): void {
  const steps = partAtMarks(given, marks);
  const controls = new ControlChanges();
  const putMarks = (symbol: TextSymbol | undefined, isMeant: (place: MarkPlace) => boolean): void => {
    const copies = marks.filter(isMeant).flatMap(({ mark }) => mark.Copy() ?? []);
    if (copies.length) insertBehind(paragraph, symbol, copies);
  };
  // How much of the second text lies before the place.
  let end = steps.reduce(
    (sum, step) => sum + (step.kind === 'insert' ? step.others.length : Number(step.kind === 'keep')),
    0,
  );
  const looks = new LookComparison();
  const joints = marking.isCombining ? findJoints(steps) : null;
  // From the end on, so that the places before stay what they are.
  for (let index = steps.length - 1; index >= 0; index--) {
    const step = steps[index]!;
    if (step.kind === 'remove') {
      const gone = [step];
      for (let before = steps[index - 1]; before?.kind === 'remove'; before = steps[--index - 1]) gone.push(before);
      const left = gone
        .reverse()
        .flatMap((one) => (controls.isFilled(one.own) || joints?.staying.has(one) ? [] : one.own));
      markRemoved(left, marking.author, (review) => isOwnChange(marking, review));
    } else if (step.kind === 'leave') controls.keep(step.own);
    else if (step.kind === 'keep') {
      const at = end--;
      controls.keep(step.own);
      putMarks(step.own, (place) => place.at === at);
      markLook(step.own, step.other, marking, looks);
      const remover = joints && !joints.staying.has(step) && removedBy(step.other);
      if (remover) markRemoved([step.own], remover, (review) => review === reviewtype_Remove);
    } else {
      const symbol = steps.slice(0, index).findLast((one) => one.kind !== 'insert')?.own;
      const last = end;
      end -= step.others.length;
      const isInside = ({ at }: MarkPlace): boolean => at > end && at <= last;
      const isBehind = ({ isStart, at }: MarkPlace): boolean => !isStart || at === last;
      putMarks(symbol, (place) => isInside(place) && isBehind(place));
      const next = steps.slice(index + 1).find((one) => one.kind !== 'insert')?.own;
      const copyBy = (copy: typeof copiesOf): CParagraphContentBase[] => {
        if (step.isKnown) return [];
        const copies = copy(step.others, step.writer ? { ...marking, author: step.writer } : marking);
        return joints ? setApart(copies, step, joints) : copies;
      };
      if (symbol && isEmptied(symbol, step.others)) controls.keep(symbol);
      else if (symbol && insertInBox(symbol, next, step.others, () => copyBy(copiesOf)))
        controls.fill(symbol, step.others);
      else insertBehind(paragraph, symbol, copyBy(copyWithBoxes));
      putMarks(symbol, (place) => isInside(place) && !isBehind(place));
    }
  }
  putMarks(undefined, ({ at }) => at === 0);
  controls.settle(steps);
  paragraph.CorrectContent();
}
