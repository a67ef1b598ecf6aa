import { encodeBase64 } from '../../common/base/codecs/Base64.ts';
import {
  historyitem_ParaRun_ReviewType,
  historyitem_Table_TableGrid,
  historyitem_TableCell_GridSpan,
  historyitem_TableRow_After,
  historyitem_TableRow_Before,
} from '../../common/base/codes/historyItems.ts';
import { para_Hyperlink, para_Space, para_Text } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Add, reviewtype_Common, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { editor, History } from '../../common/base/globals.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { getParaDrawing } from '../../common/format/shape/getParaDrawing.ts';
import type { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { AddAndExecuteChange } from '../../common/history/AddAndExecuteChange.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { CChangesContentBase } from '../../common/history/changes/CChangesContentBase.ts';
import { areAlike, isHeld, isWithin, runsIn } from '../../common/history/coediting/containers.ts';
import { lettersWrittenBy, type TextMove } from '../../common/history/coediting/MergedText.ts';
import type { HeldSuggestions, HeldWords, LookChanges, Looks } from '../../common/history/coediting/SharedDocument.ts';
import { isStriking, withoutCuts } from '../../common/history/coediting/SharedLocks.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { holdFormulas, holdFormulasWithout } from '../fields/formulas/keepCellNames.ts';
import { CParagraphContentWithParagraphLikeContent } from '../paragraph/items/CParagraphContentWithParagraphLikeContent.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import {
  CChangesRunAddItem,
  CChangesRunContentReviewInfo,
  CChangesRunOnEndSplit,
  CChangesRunOnStartSplit,
  CChangesRunRemoveItem,
} from '../run/runChanges.ts';
import type { CStyle } from '../styles/CStyle.ts';
import { CChangesStylesAdd } from '../styles/stylesChanges.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableRow } from '../table/CTableRow.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import type { CDocument } from './CDocument.ts';
import type { CDocumentContentElementBase } from './CDocumentContentElementBase.ts';
import { holdCorrections } from './doubledCorrections.ts';
import { type AddedLetters, lettersIn } from './lettersInChanges.ts';

/** Milliseconds after a letter in which an input method may go on with the word. Many keep it open until the next one. */
const compositionPause = 1000;

const textOf = (letters: readonly CRunElementBase[]): string =>
  letters.map((letter) => (letter.GetCodePoint() > 0 ? String.fromCodePoint(letter.GetCodePoint()) : '')).join('');

/** What other people change in the open document at the same time. */
export const documentCoEditing = methodsOf<CDocument>()({
  /**
   * Whether nobody is in the middle of something that a change from outside would disturb. Who leaves the page doesn't go on
   * with his word.
   */
  canTakeChanges(isLeaving = false): boolean {
    const isPointing = this.pointerMode !== null && !this.pointerMode.isResting;
    if (this.Action.Start || isPointing || this.isPreview() || editor?.evalCommand) return false;
    const drawings = this.getGraphicController(this.CurPage);
    if (drawings?.isDragging || drawings?.selection.cropSelection || this.getTargetContent().Selection.Start)
      return false;
    return isLeaving || Date.now() - (this.composition?.lastTime ?? 0) > compositionPause;
  },

  /** Makes changes of others. The person sees the same text at the same place, with the cursor and the selection in it. */
  takeChanges(run: () => readonly CChangesBase[]): void {
    const { Action } = this;
    this.following.ask();
    const state = this.SaveDocumentState();
    this.storeViewPosition();
    this.PauseRecalculate();
    Action.UndoRedo = true;
    let changes: readonly CChangesBase[];
    try {
      // What others have made is no suggestion of this person.
      changes = this.withoutTracking(run);
    } finally {
      Action.UndoRedo = false;
    }
    this.FormsManager.forgetKeys();
    this.tellChangedComments();
    this.boundData.followChangesBack(changes);
    this.following.ask(changes);
    if (changes.length) this.RecalculateByChanges(changes);
    else this.ResumeRecalculate();
    this.LoadDocumentState(state);
    History.Reset_RecalcIndex?.();
    Object.assign(Action, { UpdateInterface: true, UpdateRulers: true, UpdateUndoRedo: true });
    this.doUpdates();
  },

  getWholeText(): string {
    const parts: string[] = [];
    const writer = new CMemory();
    const lookOf = (run: ParaRun): string => {
      writer.pos = 0;
      run.Pr.Write_ToBinary(writer);
      return `${run.GetReviewType()} ${encodeBase64(writer.data, 0, writer.pos, true)}`;
    };
    for (const paragraph of this.getParagraphsOfAllTexts({ All: true })) {
      let look = '';
      const signs: number[] = [];
      paragraph.CheckRunContent((run) => {
        for (const { Type } of run.Content) if (Type !== para_Text && Type !== para_Space) signs.push(Type);
        const text = run.GetText();
        const own = text && lookOf(run);
        if (own && own !== look) parts.push(own);
        look = own || look;
        parts.push(text);
        return false;
      });
      parts.push(signs.join(), '\n');
    }
    return parts.join('');
  },

  holdSuggestions(own: readonly CChangesBase[]): HeldSuggestions {
    const ownLetters = suggestedIn(own);
    const typed = typedIn(own);
    const struck = struckIn(own);
    const takeCorrections = holdCorrections(own);
    return (foreign) => {
      const dropDoubled = takeCorrections(foreign);
      const isOwnAccepted = foreign.some(isAcceptance);
      const letters = new Map([
        ...(isOwnAccepted ? ownLetters : []),
        ...(own.some(isAcceptance) ? suggestedIn(foreign) : []),
      ]);
      // Nobody strikes out letters that he has not seen.
      const unseen = new Map([
        ...(foreign.some(isStriking) ? typed : []),
        ...(own.some(isStriking) ? typedIn(foreign) : []),
      ]);
      return (made) => {
        reviewAgain(reviewtype_Common, letters, made);
        // Others may have joined them to the text beside them.
        reviewAgain(reviewtype_Common, struck, made);
        reviewAgain(reviewtype_Remove, unseen, made);
        dropDoubled();
      };
    };
  },

  holdFormulas(own: readonly CChangesBase[]): (foreign: readonly CChangesBase[]) => () => void {
    const hold = holdFormulas(own);
    const right = this.findRightFields(own);
    const leadLinks = this.correctedLinks.hold(own);
    return (foreign) => {
      const nameCells = hold(foreign);
      // Whether fields that others have written are right shows before the own changes come on top of them.
      if (own.length) this.following.ask([...own, ...foreign]);
      return () => {
        nameCells();
        leadLinks();
        this.calculateTogether(own, foreign, right);
      };
    };
  },
  holdFormulasWithout(
    step: readonly CChangesBase[],
    mended: readonly CChangesBase[],
    others: readonly CChangesBase[],
  ): () => void {
    const nameCells = holdFormulasWithout(step, mended, others);
    const right = this.findRightFields(step);
    const leadLinks = this.correctedLinks.hold(step);
    return () => {
      nameCells();
      leadLinks();
      // What was right before is right again.
      this.calculateTogether(step, [...step, ...others], right);
    };
  },

  holdWords(own: readonly CChangesBase[]): HeldWords {
    const typed = [...lettersIn(own)];
    /** Which of these letters are in the document, in one of these runs. */
    const lettersThere = (added: readonly AddedLetters[]): Set<CRunElementBase> => {
      const letters = new Set(added.flatMap(({ items }) => items));
      const runs = new Set(added.flatMap(({ run }) => (this.holds(run) ? run : [])));
      return new Set([...runs].flatMap(({ Content }) => Content.filter((letter) => letters.has(letter))));
    };
    const there = lettersThere(typed);
    const entered = new Set(typed.flatMap(({ items, cut }) => (cut ? [] : items)));
    // As people read them: they go back in what they write, and letters are corrected behind them.
    const written = [...there].filter((letter) => entered.has(letter));
    return (made) => {
      if (!written.length) return { words: '', isTextGone: false };
      // Others may have parted a run, or have joined it to another one.
      const left = lettersThere([...typed, ...lettersIn(made)]);
      // Who removes single letters has seen them.
      const seen = new Set([...withoutCuts(made)].flatMap(lettersRemovedBy));
      const gone = textOf(written.filter((letter) => !left.has(letter) && !seen.has(letter)));
      // Who has taken them away without having seen them may have put them back as letters of his own.
      const added = [...lettersIn(made)].flatMap(({ items, cut }) => (cut ? [] : items));
      const words = textOf(added.filter((letter) => left.has(letter))).includes(gone) ? '' : gone;
      // The end of a line is no word.
      const isGone = ({ run, items, cut }: AddedLetters): boolean =>
        !cut &&
        !this.holds(run) &&
        items.some((letter) => there.has(letter) && !letter.IsParaEnd()) &&
        !items.some((one) => left.has(one));
      return { words, isTextGone: words !== '' || typed.some(isGone) };
    };
  },

  getWrittenWords(own: readonly CChangesBase[]): string {
    const written = lettersWrittenBy(own);
    const words: string[] = [];
    for (const paragraph of written.size ? this.getParagraphsOfAllTexts({ All: true }) : []) {
      let isGoingOn = false;
      paragraph.CheckRunContent((run) => {
        for (const letter of run.Content) {
          const sign = written.has(letter) ? textOf([letter]) : '';
          if (sign) words.push(isGoingOn ? `${words.pop()}${sign}` : sign);
          isGoingOn = sign !== '';
        }
        return false;
      });
    }
    return words.join(' ');
  },

  holdLine(): () => boolean {
    const line = this.GetCurrentParagraph(true);
    // Where no text has the cursor, the line is none of the document.
    const held = (line ? [...runsIn(line)] : []).filter(([run]) => this.holds(run));
    const letters = new Set(held.flatMap(([, own]) => own));
    // Joined to another line, it has its letters there, maybe in a run of that.
    const isJoined = (): boolean => {
      const now = this.GetCurrentParagraph(true);
      return now !== null && [...runsIn(now)].some(([, own]) => own.some((letter) => letters.has(letter)));
    };
    return () => held.length > 0 && !held.some(([run]) => this.holds(run)) && !isJoined();
  },

  writeAgain(words: string): void {
    this.leaveDrawings();
    if (this.IsTextSelectionUse()) this.RemoveSelection();
    this.EnterText(words);
  },

  moveText(moves: Iterable<TextMove>): void {
    const places = new MovingRuns();
    for (const move of moves) {
      if ('joined' in move) {
        const text = (move.joined as Paragraph).Parent as CDocumentContentBase;
        const above = text.Content.indexOf(move.joined as Paragraph) - 1;
        text.ConcatParagraphs(above, (text.Content[above] as Paragraph).IsEmpty());
        continue;
      }
      if ('neighbour' in move) {
        moveLine(move.line as Paragraph, move.neighbour as Paragraph, move.isBehind);
        continue;
      }
      const { letters, from, goal } = move;
      const run = places.runOf(letters[0] as CRunElementBase) ?? (from as ParaRun);
      const start = run.Content.indexOf(letters[0] as CRunElementBase);
      if (start < 0) {
        if (!goal) continue;
        const own = places.bringBack(run, letters as CRunElementBase[]);
        places.put(own, goal.line as Paragraph, goal.neighbour as CRunElementBase | null, goal.isBehind);
      } else if (!goal) run.RemoveFromContent(start, letters.length, true);
      else {
        const own = places.takeOut(run, start, letters.length);
        places.put(own, goal.line as Paragraph, goal.neighbour as CRunElementBase | null, goal.isBehind);
      }
    }
    places.joinAgain();
  },

  giveLooksBack(changes: readonly CChangesBase[], looks: Looks): void {
    // Whether text is accepted is no look.
    const looksOf = (run: ParaRun): LookChanges =>
      looks.get(run)?.filter(({ Type }) => Type !== historyitem_ParaRun_ReviewType) ?? [];
    // Those that were away look as their run did before others changed it. Those of a run that is joined keep their own look.
    const formerLooks = new Map<CRunElementBase, CTextPr | null>();
    const runs = new Set<ParaRun>();
    for (const { run, items, cut } of lettersIn(changes)) {
      for (const item of items)
        if (!cut) formerLooks.set(item, null);
        else if (cut.formerLook && !formerLooks.has(item)) formerLooks.set(item, cut.formerLook);
      runs.add(run);
    }
    for (const run of runs) {
      const isChanged = isRestyled(looksOf(run));
      const lookAt = (at: number): CTextPr | null | undefined => {
        const look = formerLooks.get(run.Content[at]!);
        return look === null && !isChanged ? undefined : look;
      };
      if (run.GetPosInParent() < 0) continue;
      for (let end = run.Content.length; end > 0; end--) {
        const look = lookAt(end - 1);
        if (look === undefined || look?.Is_Equal(run.Pr)) continue;
        let start = end - 1;
        while (start > 0 && lookAt(start - 1) === look) start--;
        if (end < run.Content.length) run.Split2(end, run.Parent);
        const own = start > 0 ? run.Split2(start, run.Parent) : run;
        if (look) own.SetPr(look.Copy());
        else
          for (const change of looksOf(run).toReversed()) {
            const back = change.CreateReverseChange();
            back.Class = own;
            AddAndExecuteChange(back);
          }
        end = start + 1;
      }
    }
  },

  mendStructure(
    changes: readonly CChangesBase[],
    formerHolders: ReadonlySet<object>,
    all = changes,
    isMadeByUndo: (thing: object) => boolean = () => false,
  ): void {
    const changed = changes.flatMap((change) =>
      change.IsContentChange() || ofGrid.has(change.Type) ? [change.Class as object] : [],
    );
    const touched = new Set([...changed, ...formerHolders, ...changes.flatMap(blocksIn)]);
    for (const object of touched) {
      const paragraph = ((object as Partial<ParaRun>).Paragraph ?? object) as Partial<Paragraph>;
      // One that is gone is made whole by whoever brings it back.
      if (paragraph.IsParagraph?.() && paragraph.IsUseInDocument!()) mendParagraph(paragraph as Paragraph);
    }
    for (const object of touched) if ('linkAround' in object) mendText(object as CDocumentContentBase);
    for (const object of touched) if ((object as Partial<ParaRun>).IsRun?.()) takeOutGrouped(object as ParaRun);
    mendTables(touched, all);
    mendStyles(this, changes);
    if (!this.Content.at(-1)?.IsParagraph()) {
      this.Internal_Content_Add(this.Content.length, this.createParagraph());
      return;
    }
    if (!touched.has(this)) return;
    // An undo makes a line only where a table would stand last. Once that is gone, nobody has wanted the line.
    for (let at = this.Content.length - 1; this.Content[at - 1]?.IsParagraph(); at--) {
      const last = this.Content[at] as Paragraph;
      if (!last.IsEmpty() || !isMadeByUndo(last)) return;
      this.RemoveFromContent(at, 1);
    }
  },
});

/** Somebody has grouped drawings while another took one away and brought it back: it is in the group alone. */
function takeOutGrouped(run: ParaRun): void {
  for (const item of [...run.Content]) {
    const group = item.IsDrawing() ? (item as ParaDrawing).GraphicObj?.group?.getMainGroup() : null;
    if (group && getParaDrawing(group)?.IsUseInDocument())
      AddAndExecuteChange(new CChangesRunRemoveItem(run, run.Content.indexOf(item), [item]));
  }
}

function moveLine(line: Paragraph, neighbour: Paragraph, isBehind: boolean): void {
  const text = line.Parent as CDocumentContentBase;
  AddAndExecuteChange(new text.RemoveChange(text, text.Content.indexOf(line), [line]));
  AddAndExecuteChange(new text.AddChange(text, text.Content.indexOf(neighbour) + (isBehind ? 1 : 0), [line]));
}

/** Two runs that look the same become one. */
function joinRuns(run: ParaRun, next: ParaRun): void {
  const [place, letters] = [run.Content.length, [...next.Content]];
  AddAndExecuteChange(new CChangesRunOnStartSplit(next, 0, run, place));
  History.Positions?.OnStart_SplitRun(next, 0, true);
  AddAndExecuteChange(new CChangesRunAddItem(run, place, letters));
  AddAndExecuteChange(new CChangesRunRemoveItem(next, 0, letters));
  AddAndExecuteChange(new CChangesRunOnEndSplit(next, 0, run, place));
  History.Positions?.OnEnd_SplitRun(run, place);
  next.Parent!.RemoveFromContent(next.GetPosInParent(), 1);
}

const isPlain = (item: object | undefined): item is ParaRun => {
  const run = item as ParaRun | undefined;
  return run?.IsRun?.() === true && run.GetReviewType() === reviewtype_Common && !run.IsParaEndRun() && !run.IsEmpty();
};

/** Letters go to other places in runs of their own: so they stay the same ones for everybody. */
class MovingRuns {
  /** The runs that letters have come into on the way. */
  private readonly runs = new Map<CRunElementBase, ParaRun>();
  runOf(letter: CRunElementBase): ParaRun | undefined {
    return this.runs.get(letter);
  }

  /** The parts of each run, with that run. */
  private readonly parted = new Map<ParaRun, ParaRun>();
  /** What was parted only to take letters out becomes one again. */
  joinAgain(): void {
    for (const [run, whole] of this.parted)
      for (let at = run.GetPosInParent(); at >= 0; ) {
        const next = run.Parent!.Content[at + 1];
        if (!isPlain(run) || !isPlain(next) || this.parted.get(next) !== whole || !areAlike(run, next)) break;
        joinRuns(run, next);
      }
  }

  private part(run: ParaRun, position: number): ParaRun {
    const next = run.Split2(position, run.GetPosInParent() < 0 ? null : run.Parent);
    const whole = this.parted.get(run) ?? run;
    this.parted.set(run, whole).set(next, whole);
    for (const letter of next.Content) this.runs.set(letter, next);
    return next;
  }

  /** A run of its own for letters that are nowhere, with the look of the run that had them. */
  bringBack(from: ParaRun, letters: readonly CRunElementBase[]): ParaRun {
    const run = from.Split_Run(from.Content.length);
    for (const [at, letter] of letters.entries()) run.AddToContent(at, letter, true);
    for (const letter of letters) this.runs.set(letter, run);
    return run;
  }

  takeOut(run: ParaRun, start: number, count: number): ParaRun {
    if (start + count < run.Content.length) this.part(run, start + count);
    const own = start > 0 ? this.part(run, start) : run;
    const index = own.GetPosInParent();
    if (index >= 0) own.Parent!.RemoveFromContent(index, 1);
    // Somebody has taken back a control while another one has written in it: the words go back to the text without it.
    const { Content } = own.Paragraph!;
    const holder = Content.findIndex((item) => !item.IsRun() && isWithin(own, new Set([item])));
    const isEmpty = holder >= 0 && [...runsIn(Content[holder]!)].every(([, left]) => !left.length);
    if (isEmpty) own.Paragraph!.RemoveFromContent(holder, 1);
    return own;
  }

  /** Puts a run next to a letter; without one, before the end of a line. */
  put(run: ParaRun, line: Paragraph, neighbour: CRunElementBase | null, isBehind: boolean): void {
    line.CheckRunContent((one) => {
      const at = neighbour ? one.Content.indexOf(neighbour) : one.Content.findIndex((item) => item.IsParaEnd());
      if (at < 0) return false;
      const place = at + (isBehind ? 1 : 0);
      if (place > 0 && place < one.Content.length) this.part(one, place);
      one.Parent!.AddToContent(one.GetPosInParent() + (place > 0 ? 1 : 0), run);
      // What others do to the look of its letters finds them in a run of their own.
      this.parted.delete(run);
      return true;
    });
  }
}

function lettersRemovedBy(change: CChangesBase): readonly CRunElementBase[] {
  const isOfRun = change.IsContentChange() && !change.IsAdd() && (change.Class as Partial<ParaRun>).IsRun?.();
  return isOfRun ? (change as unknown as CChangesContentBase<ParaRun, CRunElementBase>).Items : [];
}

/** Whether somebody has accepted text that another one suggests. */
const isAcceptance = (change: CChangesBase): boolean =>
  change instanceof CChangesRunContentReviewInfo &&
  change.Old?.Type === reviewtype_Add &&
  (change.New?.Type ?? reviewtype_Common) === reviewtype_Common;

function suggestedIn(changes: readonly CChangesBase[]): Map<CRunElementBase, ReviewInfo> {
  const letters = new Map<CRunElementBase, ReviewInfo>();
  for (const { run, items, cut } of lettersIn(changes))
    if (!cut && run.GetReviewType() === reviewtype_Add) for (const item of items) letters.set(item, run.ReviewInfo!);
  return letters;
}

/** What somebody has struck out. */
function struckIn(changes: readonly CChangesBase[]): Reviews {
  const runs = new Set(changes.filter(isStriking).map((change) => change.Class as ParaRun));
  const isStruck = (run: ParaRun): boolean => run.GetReviewType() === reviewtype_Remove;
  return new Map(
    [...runs]
      .filter(isStruck)
      .flatMap((run) => run.Content.flatMap((letter) => (letter.IsParaEnd() ? [] : [[letter, run.ReviewInfo]]))),
  );
}

type Reviews = ReadonlyMap<CRunElementBase, ReviewInfo | undefined>;

/** What is new in texts, and not struck out, with how it is suggested. */
function typedIn(changes: readonly CChangesBase[]): Reviews {
  const typed = lettersWrittenBy(changes);
  const letters = new Map<CRunElementBase, ReviewInfo | undefined>();
  for (const { run } of lettersIn(changes))
    if (run.GetReviewType() !== reviewtype_Remove)
      for (const letter of run.Content) if (typed.has(letter)) letters.set(letter, run.ReviewInfo);
  return letters;
}

/** These letters are suggested again as they were, where they stand in text of another kind after the changes. */
function reviewAgain(type: number, letters: Reviews, changes: readonly CChangesBase[]): void {
  if (!letters.size) return;
  for (const run of new Set([...lettersIn(changes)].map((added) => added.run))) {
    if (run.GetReviewType() !== type || run.GetPosInParent() < 0) continue;
    for (let end = run.Content.length; end > 0; end--) {
      const letter = run.Content[end - 1]!;
      if (!letters.has(letter)) continue;
      const info = letters.get(letter);
      const isAlike = (one: CRunElementBase): boolean => letters.has(one) && letters.get(one) === info;
      let start = end - 1;
      while (start > 0 && isAlike(run.Content[start - 1]!)) start--;
      if (end < run.Content.length) run.Split2(end, run.Parent);
      const own = start > 0 ? run.Split2(start, run.Parent) : run;
      own.SetReviewTypeWithInfo(info?.Type ?? reviewtype_Common, info?.Copy());
      end = start + 1;
    }
  }
}

/** Whether a run looks otherwise than before these changes. */
const isRestyled = (looks: LookChanges): boolean =>
  looks.some((look, at) => {
    const isOfKind = ({ Type }: CChangesBase): boolean => Type === look.Type;
    return looks.findIndex(isOfKind) === at && !look.isFrom(looks.findLast(isOfKind)!.New);
  });

/**
 * The paragraphs that a change puts somewhere, and tables without rows: others may have taken the text out of one that comes back,
 * or all rows.
 */
function blocksIn(change: CChangesBase): readonly object[] {
  if (!change.IsContentChange() || !change.IsAdd()) return [];
  type Item = CDocumentContentElementBase | CTableRow | CTableCell;
  const blocksOf = (item: Partial<Item>): readonly object[] => {
    if ('CellsInfo' in item) return (item as CTableRow).Content.flatMap(blocksOf);
    if ('BorderInfo' in item) return (item as CTableCell).Content.GetAllParagraphs({ All: true });
    const block = item as Partial<CDocumentContentElementBase>;
    const isEmptied = block.IsTable?.() && !(block as CTable).Content.length;
    return block.IsParagraph?.() || isEmptied ? [block] : (block.GetAllParagraphs?.({ All: true }) ?? []);
  };
  return (change as unknown as CChangesContentBase<object, Partial<Item>>).Items.flatMap(blocksOf);
}

/** Two people may have brought back the same paragraph or table, or put it into different texts. */
function mendText(text: CDocumentContentBase): void {
  const { Content } = text;
  for (let at = Content.length - 1; at >= 0; at--) {
    const block = Content[at]!;
    const holder = block.Parent as CDocumentContentBase | null;
    const isElsewhere = holder !== text && holder?.Content?.includes(block);
    if (isElsewhere || Content.indexOf(block) !== at) AddAndExecuteChange(new text.RemoveChange(text, at, [block]));
  }
  // Two may have put a control around the same: one of these has lost all, and the cursor needs a place.
  if (!Content.length) text.Internal_Content_Add(0, text.createParagraph());
}

/** Somebody else has added another style of the same name at that moment: files, and other programs, know them by it. */
function mendStyles({ Styles: sheet }: CDocument, changes: readonly CChangesBase[]): void {
  for (const change of changes) {
    const style = change instanceof CChangesStylesAdd ? sheet?.Get(change.Id) : null;
    if (!sheet || !style?.Name) continue;
    const isOther = (one: CStyle): boolean => one !== style && one.Name === style.Name && !one.isFormattedLike(style);
    if (Object.values(sheet.Style).some(isOther)) style.Set_Name(sheet.freeName(style.Name));
  }
}

/** What says how many columns the rows of a table have. These may have gone to another table meanwhile. */
const ofGrid: ReadonlySet<number> = new Set([
  historyitem_Table_TableGrid,
  historyitem_TableCell_GridSpan,
  historyitem_TableRow_Before,
  historyitem_TableRow_After,
]);

/**
 * Two people may have removed the rows of a table, each some of them: what is empty goes. So do rows that went on into
 * another table, and what stands there twice.
 */
function mendTables(touched: ReadonlySet<object>, all: readonly CChangesBase[]): void {
  const tables = new Set<CTable>();
  for (const object of touched) {
    const row = (object as Partial<CTableCell>).Row ?? object;
    const table = (row as Partial<CTableRow>).Table ?? row;
    if ((table as Partial<CTable>).IsTable?.()) tables.add(table as CTable);
  }
  for (const table of tables) {
    for (let at = table.Content.length - 1; at >= 0; at--) {
      const row = table.Content[at]!;
      if (row.Table !== table || table.Content.indexOf(row) !== at) table.private_RemoveRow(at, true);
    }
    coverGrid(table, all);
    table.CorrectTableRows();
    const { Parent: text } = table;
    const index = text?.Content.indexOf(table) ?? -1;
    if (!table.Content.length && index >= 0) (text as CDocumentContentBase).RemoveFromContent(index, 1);
  }
}

const columnsOf = (row: CTableRow): number =>
  row.Content.reduce((sum, cell) => sum + cell.GetGridSpan(), row.columnsBefore + row.columnsAfter);

/** So many columns a row has at least: cells with something in them stay. */
const leastColumnsOf = (row: CTableRow): number =>
  row.Content.length &&
  row.columnsBefore + row.columnsAfter + Math.max(1, row.Content.filter((cell) => !cell.Content.IsEmpty()).length);

/** The column in which somebody has added or removed cells of a table. Those of a new row say nothing of columns. */
function changedColumn(table: CTable, all: readonly CChangesBase[]): number {
  const isOfRow = (change: CChangesBase): boolean => change.IsContentChange() && (change.Class as object) === table;
  const made = new Set(all.filter(isOfRow).flatMap((change) => (change as CChangesContentBase<object, object>).Items));
  for (const change of all) {
    const { Class: row, Pos } = change as unknown as { Class: Partial<CTableRow>; Pos: number };
    if (!change.IsContentChange() || row.Table !== table || !row.Content || made.has(row)) continue;
    const before = row.Content.slice(0, Pos);
    return before.reduce((sum, cell) => sum + cell.GetGridSpan(), row.columnsBefore ?? 0);
  }
  return table.TableGrid.length;
}

/**
 * One may have added a row while another added or removed a column: every row covers the grid. What a row lacks is an empty
 * cell, and of what it has too much, empty cells go first.
 */
function coverGrid(table: CTable, all: readonly CChangesBase[]): void {
  const counts = table.Content.map(columnsOf);
  const { length: columns } = table.TableGrid;
  // As many as the grid has, unless all have more or fewer, or one needs more.
  const wanted = Math.max(0, ...(counts.includes(columns) ? [columns, ...table.Content.map(leastColumnsOf)] : counts));
  const column = changedColumn(table, all);
  for (const row of table.Content) {
    if (!row.Content.length) continue;
    for (let missing = wanted - columnsOf(row); missing > 0; missing--) {
      const at = row.Content.findIndex((cell) => table.startColumnOf(cell) >= column);
      const index = at < 0 ? row.Content.length : at;
      const model = row.Content[Math.max(0, index - 1)]!;
      const cell = row.Add_Cell(index, row);
      cell.Copy_Pr(model.Pr);
      cell.SetGridSpan(1);
      cell.CopyParaPrAndTextPr(model);
    }
    for (let surplus = columnsOf(row) - wanted; surplus > 0; surplus = columnsOf(row) - wanted) {
      const wide = row.Content.find((cell) => cell.GetGridSpan() > 1);
      const empty = [
        row.Content.find((cell) => table.startColumnOf(cell) === column),
        ...row.Content.toReversed(),
      ].find((cell) => cell?.GetGridSpan() === 1 && cell.Content.IsEmpty());
      // Where there is a column for each cell, all cells stay.
      const haveRoom = row.Content.length + row.columnsBefore + row.columnsAfter <= wanted;
      if (empty && row.Content.length > 1 && !(haveRoom && wide)) row.RemoveCell(empty.Index);
      else if (wide) wide.SetGridSpan(wide.GetGridSpan() - 1);
      else break;
    }
  }
  const most = Math.max(0, ...table.Content.map(columnsOf));
  if (!most || most === columns) return;
  const grid = Array.from({ length: most }, (_, index) => table.TableGrid[index] ?? table.TableGrid.at(-1) ?? 0);
  const [before, now] = [table.TableGrid, grid].map((widths) => widths.reduce((sum, width) => sum + width, 0));
  table.SetTableGrid(grid.map((width) => (now ? (width * before!) / now : width)));
}

/** A paragraph has one mark, at its end, and what has gone to another one is not in it any more. */
function mendParagraph(paragraph: Paragraph): void {
  mendItems(paragraph);
  paragraph.CheckParaEnd();
}

/** The items of a paragraph, or of a link or a control in it. */
function mendItems(holder: Paragraph | CParagraphContentWithParagraphLikeContent): void {
  const { Content } = holder;
  const isParagraph = 'IsParagraph' in holder;
  for (let at = Content.length - 1; at >= 0; at--) {
    const item = Content[at];
    // What was removed may have taken an empty run along.
    if (!item) continue;
    // Who has put it elsewhere may have taken that back, and it is here alone.
    if (!isHeld(item)) {
      item.SetParent(holder);
      item.SetParagraph(holder.GetParagraph());
    }
    if (item.GetParent?.() !== holder || Content.indexOf(item) !== at) holder.RemoveFromContent(at, 1);
    else if (item.IsRun()) {
      const run = item as ParaRun;
      const isLast = isParagraph && at === Content.length - 1;
      for (let place = run.Content.length - (isLast ? 2 : 1); place >= 0; place--)
        if (run.Content[place]!.IsParaEnd()) run.Remove_FromContent(place, 1, true);
    } else if (item instanceof CParagraphContentWithParagraphLikeContent) {
      mendItems(item);
      // Its text may have come into another link, or out of all: nobody would see what is left.
      const isLeftEmpty = item.Type === para_Hyperlink && item.Content.every((one) => one.IsRun() && one.IsEmpty());
      if (isLeftEmpty) holder.RemoveFromContent(at, 1);
    }
  }
  // Each of two people may have removed a part of it, to put something else there: the cursor needs a place.
  if (!isParagraph && !Content.length) holder.CorrectContent();
}
