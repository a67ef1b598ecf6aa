import {
  historyitem_ParaRun_Bold,
  historyitem_ParaRun_Caps,
  historyitem_ParaRun_Color,
  historyitem_ParaRun_DStrikeout,
  historyitem_ParaRun_FontSize,
  historyitem_ParaRun_HighLight,
  historyitem_ParaRun_Italic,
  historyitem_ParaRun_Position,
  historyitem_ParaRun_RFonts_Ascii,
  historyitem_ParaRun_RStyle,
  historyitem_ParaRun_SmallCaps,
  historyitem_ParaRun_Spacing,
  historyitem_ParaRun_Strikeout,
  historyitem_ParaRun_Underline,
  historyitem_ParaRun_Unifill,
  historyitem_ParaRun_VertAlign,
} from '../../base/codes/historyItems.ts';
import { AddAndExecuteChange } from '../AddAndExecuteChange.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../changes/CChangesBaseProperty.ts';
import { contentOf, holderOf, isHeld, runsIn } from './containers.ts';
import { nameOf } from './letterHomes.ts';
import { lettersWrittenBy, linesOf } from './MergedText.ts';
import { isRun, latestIn } from './returnedLetters.ts';
import { withoutCuts } from './SharedLocks.ts';
import { isReversal } from './Traces.ts';

// Who formats words gives a look to a run, and means its letters. Others may have joined that run to the text beside it
// meanwhile, or may have parted it, as their undo does. Then the look goes to where the letters are.

/** What is in one run of the letters that have got a look. */
export interface LookedPart {
  readonly run: object;
  readonly start: number;
  readonly end: number;
}

/** Gives some of its letters a run of their own. */
export interface TextRun {
  cutOut(start: number, end: number): object;
}

type Look = CChangesBaseProperty<object, unknown>;

/** The same change of another run; null where nothing is left of it there. */
export function lookOf(change: Look, run: object): Look | null {
  const look = Object.assign(change.Copy(), { Class: run });
  return look.onTopOf(look.valueNow);
}

const isLook = (change: CChangesBase): boolean => change instanceof CChangesBaseProperty && isRun(change.Class);

export class LetterLooks {
  private readonly letters = new Map<CChangesBase, readonly object[]>();

  /** Remembers the letters of the run that a change is about to give a look, or has just given one. */
  note(change: CChangesBase): void {
    if (isLook(change)) this.letters.set(change, [...contentOf(change.GetClass() as object)]);
  }

  /** Where the letters are by now to which a change has given a look; null where that is still its run. */
  partsOf(
    change: CChangesBase,
    runs: Iterable<object>,
    passed: readonly CChangesBase[],
    returned: ReadonlyMap<object, object>,
  ): LookedPart[] | null {
    const letters = this.letters.get(change);
    if (!letters?.length) return null;
    const looked = new Set(letters.flatMap((letter) => [letter, returned.get(letter) ?? letter]));
    const isOthers = this.writtenBy(passed);
    const parts = [...runs].flatMap((run) => (isHeld(run) ? [...partsIn(run, looked, isOthers)] : []));
    const own = change.GetClass() as object;
    // Letters that others have taken away may come back to their run. A new one gets its look before it comes into the text.
    if (!parts.length) return !isHeld(own) || contentOf(own).every((letter) => isOthers.has(letter)) ? null : parts;
    const [{ run, start, end }] = parts as [LookedPart];
    return parts.length === 1 && run === own && start === 0 && end === contentOf(own).length ? null : parts;
  }

  /** Looks whose run has come back without its letters, as others have given these runs of their own, go to these. */
  giveAgain(): void {
    for (const [change, letters] of this.letters) {
      const run = change.GetClass() as object;
      const line = holderOf(run);
      if (line && letters.length && !contentOf(run).length) giveLook(change as Look, line, new Set(letters));
    }
  }

  /** The looks that changes have given to some letters. */
  givenTo(letters: ReadonlySet<object>, changes: readonly CChangesBase[]): ChosenLook[] {
    return changes.flatMap((change) => {
      if (!isChosen(change)) return [];
      const looked = this.letters.get(change)?.filter((letter) => letters.has(letter));
      return looked?.length ? { look: change.Copy(), letters: looked } : [];
    });
  }

  private written: ReadonlySet<object> | null = null;
  private writtenBy(passed: readonly CChangesBase[]): ReadonlySet<object> {
    this.written ??= lettersWrittenBy(passed);
    return this.written;
  }
}

/** Gives some letters of a line another look. */
function giveLook(
  change: Look,
  line: object,
  letters: ReadonlySet<object>,
  isFree = (_run: object): boolean => true,
): void {
  const parts = [...runsIn(line)].flatMap(([run]) => (isFree(run) ? [...partsIn(run, letters, new Set())] : []));
  for (const { run, start, end } of parts.reverse()) {
    const look = lookOf(change, (run as TextRun).cutOut(start, end));
    if (look && !look.isTo(look.Old)) AddAndExecuteChange(look);
  }
}

/**
 * Looks that the person has given to letters which others had taken away at that moment: they get them once they are back, unless
 * somebody has given them another one of that kind since.
 */
export class AwaitedLooks<Step> {
  private looks: (ChosenLook & { readonly step: Step })[] = [];

  note(step: Step, looks: readonly ChosenLook[]): void {
    this.looks.push(...looks.map((look) => ({ ...look, step })));
  }
  /** Others may have brought some back. */
  give(changes: readonly CChangesBase[], isStanding: (step: Step) => boolean): void {
    if (!this.looks.length || !changes.some(isReversal)) return;
    const lines = new Set(changes.flatMap((change) => [...linesOf(change)]).filter(isHeld));
    const there = new Map<object, object>();
    for (const line of lines)
      for (const [, letters] of runsIn(line)) for (const letter of letters) there.set(nameOf(letter), letter);
    this.looks = this.looks.filter(({ look, letters, step }) => {
      const back = new Set(letters.flatMap((letter) => there.get(nameOf(letter)) ?? []));
      const isFree = (run: object): boolean => look.isFrom(Object.assign(look.Copy(), { Class: run }).valueNow);
      if (back.size && isStanding(step)) for (const line of lines) giveLook(look, line, back, isFree);
      return !back.size;
    });
  }
}

/** What others have written meanwhile looks like the letter before it. */
function* partsIn(run: object, looked: ReadonlySet<object>, written: ReadonlySet<object>): Generator<LookedPart> {
  const content = contentOf(run);
  let isLooked = looked.has(content.find((letter) => !written.has(letter)) ?? run);
  let start = 0;
  for (const [at, letter] of content.entries()) {
    if (written.has(letter) || looked.has(letter) === isLooked) continue;
    if (isLooked) yield { run, start, end: at };
    isLooked = !isLooked;
    start = at;
  }
  if (isLooked) yield { run, start, end: content.length };
}

/** What people choose for words, as bold or a colour. The rest of a look goes along with these. */
const chosen: ReadonlySet<number> = new Set([
  historyitem_ParaRun_Bold,
  historyitem_ParaRun_Caps,
  historyitem_ParaRun_Color,
  historyitem_ParaRun_DStrikeout,
  historyitem_ParaRun_FontSize,
  historyitem_ParaRun_HighLight,
  historyitem_ParaRun_Italic,
  historyitem_ParaRun_Position,
  historyitem_ParaRun_RFonts_Ascii,
  historyitem_ParaRun_RStyle,
  historyitem_ParaRun_SmallCaps,
  historyitem_ParaRun_Spacing,
  historyitem_ParaRun_Strikeout,
  historyitem_ParaRun_Underline,
  historyitem_ParaRun_Unifill,
  historyitem_ParaRun_VertAlign,
]);

/** A look that a step has given, with the letters that have it. */
interface ChosenLook {
  readonly look: Look;
  readonly letters: readonly object[];
}

/** Who only takes a look back chooses none. */
const isChosen = (change: CChangesBase): change is Look =>
  isLook(change) && chosen.has(change.Type) && (change as Look).New !== undefined;

/** The looks that changes have just given letters. */
export const looksChosenBy = (changes: readonly CChangesBase[]): ChosenLook[] =>
  [...withoutCuts(changes)].flatMap((change) =>
    isChosen(change) ? { look: change, letters: [...contentOf(change.Class)] } : [],
  );

/** Tells whether others have given one of the same letters another look of that kind. */
export function clashWith(
  others: readonly ChosenLook[],
  all: readonly CChangesBase[],
): (own: readonly ChosenLook[]) => boolean {
  const given = new Map<number, Map<object, Look>>();
  for (const { look, letters } of others) {
    const ofKind = given.get(look.Property) ?? new Map<object, Look>();
    given.set(look.Property, ofKind);
    for (const letter of letters) ofKind.set(letter, look);
  }
  const latest = given.size ? latestIn(all) : new Map<object, object>();
  return (own) =>
    own.some(({ look, letters }) => {
      const ofKind = given.get(look.Property);
      return letters.some((letter) => {
        const other = ofKind?.get(letter) ?? ofKind?.get(latest.get(letter) ?? letter);
        return other !== undefined && !look.isTo(other.New);
      });
    });
}
