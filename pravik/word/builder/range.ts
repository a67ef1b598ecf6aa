/*
 * Gives scripts stretches of text that they can read, format, link, comment on or extend. A place
 * given as an offset becomes a run and an index by a walk over the runs of a holder, and then a
 * document position that History.Positions tracks until the script ends. A command refreshes its
 * range, selects it in the document and runs an ordinary document command on that selection. The
 * person's own selection is borrowed before this and comes back later, unless a method forgets it
 * because its own change of the selection is to stay.
 */
import { History } from '../../common/base/globals.ts';
import { argument, flag, number, text, written } from '../../common/builder/arguments.ts';
import { givenColor } from '../../common/builder/color.ts';
import { whenScriptEnds } from '../../common/builder/run.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { TrackedPosition, TrackedStep } from '../../common/history/TrackedPositions.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import { CSelectedElementsInfo } from '../document/CSelectedElementsInfo.ts';
import { ParaRun } from '../run/ParaRun.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import { commentArguments, commentOn } from './comments.ts';
import { ApiHyperlink, ApiParagraph, ApiStyle, private_GetLogicDocument } from './frame.ts';
import { selectionToJson } from './json.ts';
import { linkArguments, linkSettings } from './links.ts';
import { borrowSelection, forgetSelection } from './personsSelection.ts';
import { readTextOptions, textOptions } from './textOptions.ts';
import { ApiTextPr, settersOfText } from './textPr.ts';
import { private_GetShd, shadingArguments } from './values.ts';

/** Whatever holds text: the document, a cell, a paragraph, a run. */
export interface TextHolder {
  /**
   * A visit that returns true must end the walk: offsetOf counts on this, since it would otherwise
   * add the lengths of the runs behind its own.
   */
  CheckRunContent(visit: (run: ParaRun) => boolean): boolean;
}

// Places are counted over all runs of a text: each element is one further, and so is the next run.

interface RunPlace {
  readonly run: ParaRun;
  /**
   * From 0 up to and including the length of the run's content, so a place can also lie behind the
   * last element.
   */
  readonly index: number;
}

/**
 * With runs of 3 and 2 elements, offsets 0 to 3 lie in the first run and 4 to 6 in the second; a
 * negative offset or 7 gives null. The end of one run and the start of the next are thus two
 * different offsets.
 */
function private_GetRunInfoByPos(holder: TextHolder, offset: number): RunPlace | null {
  let before = 0;
  let found: RunPlace | null = null;
  holder.CheckRunContent((run) => {
    const index = offset - before;
    if (index >= 0 && index <= run.Content.length) found = { run, index };
    before += run.Content.length + 1;
    return found !== null;
  });
  return found;
}

/**
 * The last offset that a holder has. It starts at -1 because no step to a further run follows the
 * last one: runs of 3 and 2 elements give -1 + 4 + 3 = 6. Without runs it stays -1, for which no
 * place is found.
 */
function lengthOf(holder: TextHolder): number {
  let length = -1;
  holder.CheckRunContent((run) => {
    length += run.Content.length + 1;
    return false;
  });
  return length;
}

/**
 * The run comes as the last step, behind the way that leads to it; isInRun and offsetOf read it
 * from there.
 */
export const positionOf = ({ run, index }: RunPlace): TrackedPosition => [
  ...run.GetDocumentPositionFromObject(),
  { Class: run, Position: index },
];

/** Text between two places. It covers the same text whatever is edited around it. */
export class ApiRange extends Wrapper {
  /**
   * The arrays that were handed to History.Positions must be the ones taken out again, so replace
   * an end only between untrack and track.
   */
  private places: [start: TrackedPosition, end: TrackedPosition];

  constructor(start: DocumentPosition, end: DocumentPosition) {
    super();
    // Copies, so that the range registers arrays of its own and not those of the caller.
    this.places = [[...start], [...end]];
    this.track();
    // The places are read when the script ends, so this takes out the arrays that refresh or move
    // have put in by then.
    whenScriptEnds(() => this.untrack());
  }

  private track(): void {
    for (const place of this.places) History.Positions?.Add(place);
  }
  private untrack(): void {
    for (const place of this.places) History.Positions?.Remove(place);
  }

  get StartPos(): DocumentPosition {
    return this.places[0];
  }
  get EndPos(): DocumentPosition {
    return this.places[1];
  }
  /** The document, or the text of a header, a note or a drawing. */
  get content(): CDocumentContentBase {
    return this.StartPos[0]!.Class as CDocumentContentBase;
  }

  /** The ways to both ends as they are now. */
  refresh(document: CDocument): void {
    // The refreshed ways are read back from this second list, while this.places keeps the old
    // arrays for untrack to take out.
    const places = [...this.places] as (DocumentPosition | null)[];
    document.RefreshDocumentPositions(places);
    this.untrack();
    this.places = places.map((place) => [...place!]) as [TrackedPosition, TrackedPosition];
    this.track();
  }

  /** Moves one end, because the text there has grown. */
  move(end: 0 | 1, place: RunPlace): void {
    this.untrack();
    this.places[end] = positionOf(place);
    this.track();
  }
}

/**
 * An empty position has no last step and fails here too, so AddText refuses it before it writes.
 */
const isInRun = (step: TrackedStep | undefined): step is TrackedStep & { readonly Class: ParaRun } =>
  step?.Class instanceof ParaRun && step.Position >= 0;

/** The text between two places of a holder, counted from its start; all of it without them. */
export function rangeOf(holder: TextHolder, start = 0, end = -1): ApiRange | null {
  // A start or an end beyond the last offset finds no run, and the result is null. Any negative
  // end stands for the last offset.
  const first = private_GetRunInfoByPos(holder, start);
  const last = private_GetRunInfoByPos(holder, end < 0 ? lengthOf(holder) : end);
  if (!first || !last) return null;
  const [from, to] = [positionOf(first), positionOf(last)];
  // What stands in no text yet can't be selected.
  const isPlaced = [from, to].every(([first]) => first && 'SetSelectionByContentPositions' in first.Class);
  return isPlaced ? new ApiRange(from, to) : null;
}

/** How far a place lies from the start of the text that it is in. */
function offsetOf(content: CDocumentContentBase, position: DocumentPosition): number {
  // The reverse of private_GetRunInfoByPos: index 2 in the second run, behind a run of 3 elements,
  // gives 4 + 2 = 6. Only the last step counts, so the position should be refreshed first.
  const last = position.at(-1);
  let offset = 0;
  content.CheckRunContent((run) => {
    if (run === last?.Class) return true;
    offset += run.Content.length + 1;
    return false;
  });
  return offset + (last?.Position ?? 0);
}

/** Selects a range for a command; false where a locked control is in the way. */
export function selectRange(range: ApiRange, isForEdit = true): boolean {
  // The order matters: the person's selection has to be saved before this one replaces it, and the
  // ways have to be current before they are selected. The selection stands even where the answer
  // is false.
  const document = private_GetLogicDocument();
  borrowSelection(document);
  range.refresh(document);
  range.content.SetSelectionByContentPositions(range.StartPos, range.EndPos);
  if (!isForEdit) return true;
  const info = document.onTarget('GetSelectedElementsInfo', new CSelectedElementsInfo({ CheckAllSelection: true }));
  return info.CanEditBlockSdts() && info.CanDeleteInlineSdts();
}

/** Selects all of a text for a command. */
export function selectAllOf(holder: TextHolder, isForEdit = true): boolean {
  const range = rangeOf(holder);
  return range !== null && selectRange(range, isForEdit);
}

/** Selects it for the person, who finds it so when the script has ended. */
export function selectForPerson(holder: TextHolder): boolean {
  // Text in a locked control may be selected as well, hence no check for editing. Forgetting the
  // saved state keeps the end of the script from putting the old selection back over this one.
  const document = private_GetLogicDocument();
  if (!selectAllOf(holder, false)) return false;
  forgetSelection(document);
  document.UpdateSelection();
  return true;
}

function format(range: ApiRange, values: Partial<CTextPr>): ApiRange | null {
  return selectRange(range) && private_GetLogicDocument().FormatText(values) ? range : null;
}

/** Writes into a run, or beside it where it holds what no text may join. Nothing stands behind a paragraph's mark. */
export function writeAt({ run, index }: RunPlace, value: string): { first: RunPlace; last: RunPlace } {
  // CheckRunBeforeAdd is given no index, so the place is set in the run beforehand. If it answers
  // with another run, the text starts at 0 there.
  run.State.ContentPos = run.IsParaEndRun() ? 0 : index;
  const other = run.CheckRunBeforeAdd();
  const target = other ?? run;
  const from = other ? 0 : index;
  return { first: { run: target, index: from }, last: { run: target, index: target.AddText(value, from) } };
}

const range = methodFor<ApiRange>();
const otherRange = argument('ApiRange', (one) => (one instanceof ApiRange ? one : undefined));

addWrapperMethods('ApiRange', ApiRange, 'range', {
  ToJSON: range([flag(false), flag(false)], (own, hasNumbering, hasStyles) =>
    selectRange(own, false) ? selectionToJson(hasNumbering, hasStyles) : '',
  ),
  ...settersOfText<ApiRange>(format),
  GetStartPos: range([], (own) => {
    // Edits since the last call may have changed the way to the place, so it is renewed before
    // counting.
    own.refresh(private_GetLogicDocument());
    return offsetOf(own.content, own.StartPos);
  }),
  GetEndPos: range([], (own) => {
    own.refresh(private_GetLogicDocument());
    return offsetOf(own.content, own.EndPos);
  }),
  AddText: range(
    [written(''), text('after')],
    (own, value, position) => {
      // This writes straight into a run and needs no selection. The saved one is dropped and the
      // current one cleared, so the script's end restores nothing here.
      const document = private_GetLogicDocument();
      own.refresh(document);
      forgetSelection(document);
      document.RemoveSelection();
      const isAfter = position === 'after';
      const step = (isAfter ? own.EndPos : own.StartPos).at(-1) as TrackedStep | undefined;
      if (!isInRun(step)) return false;
      const { first, last } = writeAt({ run: step.Class, index: step.Position }, value);
      // Text written at the end is taken into the range. At the start, the end of the range is
      // left alone, and the start moves only if the text went into another run.
      if (isAfter) own.move(1, last);
      else if (first.run !== step.Class) own.move(0, first);
      return true;
    },
    { refused: false },
  ),
  AddBookmark: range(
    [text()],
    (own, name) => {
      if (!name) return false;
      selectRange(own, false);
      private_GetLogicDocument().AddBookmark(name);
      return true;
    },
    { refused: false },
  ),
  AddHyperlink: range(linkArguments, (own, ...given) => {
    const settings = linkSettings(...given);
    const document = private_GetLogicDocument();
    if (!settings || !selectRange(own)) return null;
    // A link has to fit into one paragraph: a range over two leaves others filled, and the result
    // is null.
    const [paragraph, ...others] = document.getSelectedParagraphs();
    const link = paragraph && !others.length ? paragraph.AddHyperlink(settings) : null;
    forgetSelection(document);
    document.RemoveSelection();
    return link && new ApiHyperlink(link);
  }),
  GetText: range([textOptions], (own, options) => {
    selectRange(own, false);
    return private_GetLogicDocument().GetSelectedText(false, readTextOptions(options)) ?? '';
  }),
  GetAllParagraphs: range([], (own) =>
    selectRange(own)
      ? private_GetLogicDocument()
          .getSelectedParagraphs()
          .map((one) => new ApiParagraph(one))
      : null,
  ),
  Select: range([flag(true)], (own) => {
    const document = private_GetLogicDocument();
    selectRange(own, false);
    forgetSelection(document);
    document.UpdateSelection();
    return true;
  }),
  ExpandTo: range([otherRange], (own, other) => {
    // Offsets of both ranges can be compared only after both are refreshed and within the same
    // content. Ranges 2 to 5 and 8 to 10 give a new one from 2 to 10, with the text between them;
    // neither of the two is changed.
    const document = private_GetLogicDocument();
    for (const one of [own, other]) one.refresh(document);
    const { content } = own;
    if (content !== other.content) return null;
    const start = Math.min(offsetOf(content, own.StartPos), offsetOf(content, other.StartPos));
    const end = Math.max(offsetOf(content, own.EndPos), offsetOf(content, other.EndPos));
    return rangeOf(content, start, end);
  }),
  GetRange: range([number(0), number(-1)], (own, from, to) => {
    // Both numbers count from the start of this range: if that is at 10, then 2 and 5 give 12 to
    // 15, and so do 5 and 2. A negative second number means the end of this range.
    own.refresh(private_GetLogicDocument());
    const least = Math.max(from, 0);
    const [start, end] = to > 0 && least > to ? [to, least] : [least, to];
    const first = offsetOf(own.content, own.StartPos);
    return rangeOf(own.content, first + start, end < 0 ? offsetOf(own.content, own.EndPos) : first + end);
  }),
  SetShd: range(shadingArguments, (own, kind, ...given) => {
    if (!selectRange(own)) return null;
    private_GetLogicDocument().onTarget('SetParagraphShd', private_GetShd(kind, givenColor(...given)));
    return own;
  }),
  SetStyle: range([argument('ApiStyle', (one) => (one instanceof ApiStyle ? one : undefined))], (own, { Style }) => {
    if (!selectRange(own) || !Style.Name) return null;
    private_GetLogicDocument().SetParagraphStyleByChoice(Style.Name);
    return own;
  }),
  SetTextPr: range([argument('ApiTextPr', (one) => (one instanceof ApiTextPr ? one : undefined))], (own, { TextPr }) =>
    format(own, TextPr.Copy()),
  ),
  AddComment: range(commentArguments, (own, ...said) => commentOn(() => selectRange(own), ...said)),
});
