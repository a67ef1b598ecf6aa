import {
  historydescription_Builder_Script,
  historydescription_CommonDrawings_MoveShapes,
  historydescription_Document_AddLetter,
  historydescription_Document_AutomaticListAsType,
  historydescription_Document_BackSpaceButton,
  historydescription_Document_EnterButton,
} from '../../common/base/codes/historyDescriptions.ts';
import { History } from '../../common/base/globals.ts';
import { g_dKoef_emu_to_mm } from '../../common/base/units.ts';
import type { StepWriter } from '../../common/macros/MacroRecorder.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import { docpostype_HdrFtr } from '../document/elementTypes.ts';
import { drawingsOfText } from './cursor.ts';
import { type DrawingKey, keyOfDrawing } from './drawingKeys.ts';
import { call, nameOfStep, type StepLine, textSteps, typingSteps } from './recordedSteps.ts';
import {
  type CursorPlace,
  cursorPlace,
  offsetOf,
  paragraphsOf,
  type RunPlace,
  runsOf,
  textBetween,
  textPlaceOf,
  totalOf,
} from './textPlaces.ts';

/** A stretch of typing. What it has come to is read from the text, so that corrections and compositions count. */
interface Typing {
  readonly content: CDocumentContentBase;
  readonly start: number;
  /** So many letters were selected when it began. */
  readonly selected: number;
  /** The length of the text then. */
  readonly total: number;
  /** As far back as letters were removed. */
  least: number;
}

interface Step {
  /** The place in the history from which on an undo takes the step back. */
  first: number;
  lines: readonly string[];
  typing?: Typing | undefined;
}

/** In millimetres, on its page. */
interface MovedDrawing {
  readonly name: string;
  readonly x: number;
  readonly y: number;
}

interface OpenStep {
  readonly description: number;
  readonly data: unknown;
  readonly index: number;
  readonly row: StepLine | undefined;
  readonly before: never;
  /** The letters go on; there is no new step. */
  readonly isTyping: boolean;
  /** What a key does that may change the paragraph alone, and how long the text was before. */
  readonly key: { readonly line: string; readonly total: number } | null;
}

/** In an empty item of a list, or at the start of one, these keys take the paragraph out of it. */
const listKeys: ReadonlyMap<number, string> = new Map([
  [historydescription_Document_EnterButton, call('EnterText', '\n')],
  [historydescription_Document_BackSpaceButton, call('Remove', -1)],
]);

const lineOfMove = ({ name, x, y }: MovedDrawing): string =>
  call('PlaceDrawing', name, ...[x, y].map((one) => Math.round(one / g_dKoef_emu_to_mm)));

const isSame = (one: RunPlace, other: RunPlace): boolean => one.run === other.run && one.index === other.index;

function offsetIn(content: CDocumentContentBase, place: RunPlace): number {
  const found = textPlaceOf(content, place);
  return found ? offsetOf(content, found) : 0;
}

function linesOfTyping({ content, start, selected, total, least }: Typing, at: CursorPlace): string[] {
  const end = at.content === content ? offsetIn(content, at.head) : least;
  const from = Math.min(least, end);
  const text = textBetween(content, from, end);
  const before = start - from;
  const after = total + end - from - totalOf(content) - selected - before;
  return [
    ...(selected && (!text || before > 0 || after > 0) ? [call('Remove')] : []),
    ...(before > 0 ? [call('Remove', -before)] : []),
    ...(after > 0 ? [call('Remove', after)] : []),
    ...(text ? [call('EnterText', text)] : []),
  ];
}

/** Writes what people do in texts as a script that does the same at the cursor. */
export class MacroWriter implements StepWriter {
  private steps: Step[] = [];
  private open: OpenStep | null = null;
  /** Where the last step has left the cursor. */
  private place: CursorPlace | null = null;
  /** The same for each text. */
  private readonly places = new Map<CDocumentContentBase, CursorPlace>();
  private drawings: readonly DrawingKey[];
  private moved: MovedDrawing[] = [];
  /** The script has selected a drawing, or made one. */
  private isAtDrawing = false;
  /** The script begins wherever the cursor is. */
  private isStart = true;

  constructor(
    protected readonly document: CDocument,
    private readonly rows: ReadonlyMap<number, StepLine> = textSteps,
  ) {
    this.keepPlace(cursorPlace(document));
    this.drawings = this.selectedDrawings();
  }

  private keepPlace(place: CursorPlace | null): void {
    this.place = place;
    if (place) this.places.set(place.content, place);
  }

  /** Those that scripts can select. */
  protected allDrawings(): readonly CGraphicObjectBase[] {
    return drawingsOfText(this.document);
  }

  private selectedDrawings(): readonly DrawingKey[] {
    const { document } = this;
    const selected = document.getGraphicController(document.CurPage)?.selectedObjects ?? [];
    if (!selected.length) return [];
    const all = this.allDrawings();
    return selected.map((one) => keyOfDrawing(one, all));
  }

  follow(isNewStart = false): void {
    if (isNewStart) {
      this.closeTyping();
      // The text may change meanwhile: what was typed is read no more.
      const last = this.steps.at(-1);
      if (last) last.typing = undefined;
      this.isStart = true;
    }
    this.keepPlace(cursorPlace(this.document));
    this.drawings = this.selectedDrawings();
  }

  /** Which drawings are selected the document tells itself, once a command is for them. */
  tell(step: string, data: object): void {
    if (step === 'SetDrawingPos') this.moved.push(data as MovedDrawing);
  }

  /** Takes back what was undone, before the step with the given place in the history. */
  private dropUndone(index: number): void {
    const isUndone = ({ first, typing }: Step): boolean => (typing ? first > index : first >= index);
    while (this.steps.length && isUndone(this.steps.at(-1)!)) this.steps.pop();
  }

  private closeTyping(): void {
    const last = this.steps.at(-1);
    if (last?.typing && this.place) last.lines = linesOfTyping(last.typing, this.place);
  }

  /** What the person has selected since the last step, or where the cursor went. */
  protected linesOfMove(now: CursorPlace | null): readonly string[] {
    const drawings = this.selectedDrawings();
    const isOther = drawings.join('\n') !== this.drawings.join('\n');
    this.drawings = drawings;
    if (isOther && drawings.length) {
      this.isAtDrawing = true;
      return [call('SelectDrawings', drawings)];
    }
    if (!now) return [];
    const isElsewhere = !drawings.length && (this.isAtDrawing || this.place?.content !== now.content);
    const lines = isElsewhere ? this.linesOfText(now.content) : [];
    this.isAtDrawing = drawings.length > 0;
    const before = this.places.get(now.content);
    if (!before || (isSame(now.anchor, before.anchor) && isSame(now.head, before.head))) return lines;
    const [from, anchor, head] = [before.head, now.anchor, now.head].map((one) => textPlaceOf(now.content, one));
    if (!from || !anchor || !head) return lines;
    if (anchor.paragraph !== from.paragraph)
      lines.push(call('MoveToParagraph', anchor.paragraph - from.paragraph, anchor.letter));
    // The end of what was selected is a place as well, once that is selected no more.
    else if (anchor.letter !== from.letter || !isSame(before.anchor, before.head))
      lines.push(call('Move', anchor.letter - from.letter));
    const length = offsetOf(now.content, head) - offsetOf(now.content, anchor);
    if (length) lines.push(call('Move', length, true));
    return lines;
  }

  /** Out of a drawing, the cursor goes back to where it was. */
  private linesOfText(content: CDocumentContentBase): string[] {
    const { document } = this;
    if (content === document) return [call('SelectDrawings', [])];
    const edited = document.CurPos.Type === docpostype_HdrFtr ? document.HdrFtr.CurHdrFtr : null;
    const run = runsOf(paragraphsOf(content)[0]!)[0];
    if (edited?.Content !== content || !run) return ['// The cursor goes on in another text here.'];
    const start = { run, index: 0 };
    this.places.set(content, { content, anchor: start, head: start });
    return [call('MoveToHeader', edited.IsHeader() ? 'header' : 'footer')];
  }

  begin(description: number, data: unknown): void {
    const index = History.Index ?? 0;
    const isTyping = typingSteps.has(description);
    const now = cursorPlace(this.document);
    this.dropUndone(index);
    const last = this.steps.at(-1);
    const isOn =
      isTyping &&
      last?.typing !== undefined &&
      !this.isStart &&
      last.typing.content === now?.content &&
      this.place !== null &&
      isSame(now.head, this.place.head) &&
      isSame(now.anchor, this.place.anchor);
    if (!isOn) {
      if (description !== historydescription_Document_AutomaticListAsType) this.closeTyping();
      const lines = this.isStart ? [] : this.linesOfMove(now);
      if (lines.length) this.steps.push({ first: index, lines });
    }
    this.isStart = false;
    this.moved = [];
    if (isTyping && !isOn && now) this.startTyping(now, index);
    // What was typed last may belong to the word before it by now.
    const own = isTyping ? this.steps.at(-1) : undefined;
    if (own?.typing) own.first = Math.min(own.first, index);
    const row = isTyping ? undefined : this.rows.get(description);
    const before = row?.look?.(this.document);
    const line = now && isSame(now.anchor, now.head) ? listKeys.get(description) : undefined;
    const key = line ? { line, total: totalOf(now!.content) } : null;
    this.open = { description, data, index, row, before: before as never, isTyping: own?.typing !== undefined, key };
  }

  private startTyping({ content, anchor, head }: CursorPlace, first: number): void {
    const ends = [offsetIn(content, anchor), offsetIn(content, head)];
    const start = Math.min(...ends);
    const selected = Math.max(...ends) - start;
    const typing = { content, start, selected, total: totalOf(content), least: start };
    this.steps.push({ first, lines: [], typing });
  }

  end(): void {
    const { open, document, place: old } = this;
    this.open = null;
    if (!open) return;
    const place = cursorPlace(document);
    const isMoved = place !== null && (!old || !isSame(place.head, old.head));
    // A command that was refused, or has changed nothing, has left no step, unless it leads the cursor elsewhere. Letters
    // may belong to the step before them by now.
    const index = Math.min(open.index, History.Index ?? 0);
    if (index < open.index && !open.isTyping && !(open.row && isMoved)) return;
    this.keepPlace(place);
    const { description, data, row, before, key } = open;
    const typing = this.steps.at(-1)?.typing;
    if (key && place && totalOf(place.content) === key.total) {
      this.closeTyping();
      this.steps.push({ first: open.index, lines: [key.line] });
      return;
    }
    if (open.isTyping && typing) {
      const isRemoval = description !== historydescription_Document_AddLetter && this.place?.content === typing.content;
      if (isRemoval) typing.least = Math.min(typing.least, offsetIn(typing.content, this.place!.head));
      return;
    }
    if (description === historydescription_Document_AutomaticListAsType) this.closeTyping();
    const moves = description === historydescription_CommonDrawings_MoveShapes ? this.moved : [];
    const lines = [...(row?.lines({ document, data, before }) ?? []), ...moves.map(lineOfMove)];
    this.isAtDrawing ||= lines.some((line) => /^cursor\.(?:AddShape|AddDrawing|PlaceDrawing)/.test(line));
    const name = description === historydescription_Builder_Script ? 'A script' : nameOfStep(description);
    this.steps.push({ first: index, lines: lines.length ? lines : [`// ${name}`] });
    this.drawings = this.selectedDrawings();
  }

  toScript(): string {
    this.dropUndone((History.Index ?? 0) + 1);
    this.closeTyping();
    const lines = this.steps.flatMap((step) => step.lines);
    if (!lines.length) return '';
    const body = ['const cursor = Api.GetCursor();', ...lines].map((line) => `    ${line}\n`).join('');
    return `(function()\n{\n${body}})();`;
  }
}
