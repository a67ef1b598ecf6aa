import type { CDocumentContent } from '../../../word/content/CDocumentContent.ts';
import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateSolidFillRGBA } from '../../format/fills/createFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import type { CTextPr } from '../../formatting/text/CTextPr.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { DrawingParts, PartLook } from '../../shapes/objects/DrawingParts.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import { global_mouseEvent } from '../../view/pointer/mouse.ts';
import type { Box, PartMarks } from '../drawing/ChartPicture.ts';
import { formattingOf } from '../drawing/ChartText.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import {
  CheckIncDecFontSize,
  CheckObjectTextPr,
  type FormattedElement,
  GetTextPrFormArrObjects,
} from '../model/textFormatting.ts';
import { CChartText, CTitle } from '../model/texts.ts';
import { type ChartPart, TitlePart } from './ChartPart.ts';

/** How near to a line the pointer must come, in pixels. */
const reach = 3;
const fingerReach = 14;
/** In a small chart, a finger still tells its parts apart. */
const widestReach = 1 / 20;
const usualSize = 10;

const room = 1;
const withRoom = ({ x, y, w, h }: Box): Box => ({ x: x - room, y, w: w + 2 * room, h });

/** Letters of charts have the colours of drawings. */
function forCharts(textPr: CTextPr): CTextPr {
  // A copy knows nothing of what the interface chose.
  const { KweFill, KweUnifill, KweLine } = textPr;
  const own = Object.assign(textPr.Copy(), { KweFill, KweUnifill, KweLine });
  const { Color, Unifill } = own;
  if (Unifill?.checkWordMods()) {
    own.Unifill = Unifill.createDuplicate();
    own.Unifill.convertToPPTXMods();
  } else if (Color && !Unifill) {
    own.Unifill = CreateSolidFillRGBA(Color.r, Color.g, Color.b, 255);
    own.Color = undefined;
  }
  return own;
}

/** The part of a chart that is selected. */
export class ChartParts implements DrawingParts {
  private part: ChartPart | null = null;
  /** The text that has the cursor. */
  text: CDocumentContent | null = null;

  /** The text has changed since the chart was laid out. */
  private isAhead = false;

  constructor(private readonly space: CChartSpace) {}

  /** The selected part as the present layout has it: one that isn't shown any more isn't selected either. */
  get selected(): ChartPart | null {
    return (this.part && this.space.chartObj?.picture.find(this.part)) ?? null;
  }
  get isSelected(): boolean {
    return this.selected !== null;
  }

  private find(x: number, y: number): ChartPart | null {
    const { space } = this;
    if (!space.invertTransform) return null;
    const wanted = space.convertPixToMM(global_mouseEvent.isFinger ? fingerReach : reach);
    const near = Math.min(wanted, Math.max(space.extX, space.extY) * widestReach);
    return space.chartObj?.picture.hit(space.getCanvasContext(), ...toFrame(space.invertTransform, x, y), near) ?? null;
  }

  press(x: number, y: number): void {
    const { selected } = this;
    let found = this.find(x, y);
    while (found?.above && !found.above.holds(selected)) found = found.above;
    this.part = found;
  }

  leave(): void {
    this.part = this.selected?.above ?? null;
  }
  clear(): void {
    this.part = null;
    this.text = null;
  }

  remove(): boolean {
    const { selected } = this;
    if (!selected?.remove()) return false;
    this.part = null;
    return true;
  }

  // Looks

  getLook(): PartLook | null {
    const { selected } = this;
    if (!selected) return null;
    const { brush = null, pen = null } = this.space.chartObj!.picture.lookOf(selected);
    return { brush, pen, canFill: brush !== null && selected.hasFill };
  }
  setFill(fill: CUniFill): void {
    this.selected?.setFill(fill);
  }
  setLine(line: CLn): void {
    this.selected?.setLine(line);
  }

  // Letters

  /** What says how the letters look: of the selected part, or of the chart and all that differs from it. */
  private getTexts(): FormattedElement[] {
    const { selected, space } = this;
    if (selected) return [selected.getText() ?? []].flat();
    const { chart } = space;
    const axes = chart?.plotArea?.axId ?? [];
    const charts = chart?.plotArea?.charts ?? [];
    const labels = charts.flatMap((one) => [one, ...one.series]).flatMap(({ dLbls }) => dLbls ?? []);
    const others = [chart?.legend ?? [], axes, labels, labels.flatMap(({ dLbl }) => dLbl)].flat();
    return [space, ...space.getAllTitles(), ...others.filter(({ txPr }) => txPr !== null)];
  }

  getTextPr(): CTextPr | null {
    const { selected, space } = this;
    const own = space.chartObj?.picture.bodiesOf(selected) ?? [];
    // What has no letters shows those of the chart.
    return GetTextPrFormArrObjects(own.length ? own : (space.chartObj?.picture.bodiesOf(null) ?? []));
  }

  formatText(textPr: CTextPr, elements: readonly FormattedElement[] = this.getTexts()): void {
    const own = forCharts(textPr);
    for (const element of elements) CheckObjectTextPr(element, own);
    this.space.handleUpdateText();
  }
  pasteTextPr(textPr: CTextPr): void {
    this.formatText(textPr, this.selected ? undefined : [this.space.chart?.title ?? []].flat());
  }

  /** How large the letters of an element are that doesn't say it: titles are larger than the rest of a chart. */
  private sizeOf(element: FormattedElement): number {
    const { selected, space } = this;
    const owner = element instanceof CTitle ? (element.parent as TitlePart['owner'] | null) : null;
    const part = selected ?? (owner && new TitlePart(owner));
    const shown = part && GetTextPrFormArrObjects(space.chartObj?.picture.bodiesOf(part) ?? [])?.FontSize;
    return shown ?? formattingOf(space.txPr)?.FontSize ?? usualSize;
  }

  changeFontSize(isIncrease: boolean): void {
    const sizes = this.getTexts().map((element) => [element, this.sizeOf(element)] as const);
    for (const [element, size] of sizes) CheckIncDecFontSize(element, isIncrease, size);
    this.space.handleUpdateText();
  }

  // Writing

  get canWrite(): boolean {
    return this.selected?.canWrite === true;
  }
  get isWritten(): boolean {
    const { selected, space } = this;
    const [own] = selected ? space.chartObj!.picture.bodiesOf(selected) : [];
    return own?.txBody.parent instanceof CChartText && own.txBody.parent.getChartSpace() === space;
  }

  needText(): CDocumentContentBase | null {
    const { selected, space } = this;
    const [shown] = selected ? space.chartObj!.picture.bodiesOf(selected) : [];
    return selected?.needText(shown?.txBody.content.GetText().trim() ?? '')?.content ?? null;
  }

  enterText(text: CDocumentContentBase): void {
    this.space.recalculate();
    const found = this.space.chartObj?.picture.withContent(text);
    this.part = found?.part ?? null;
    this.text = found?.txBody.content ?? null;
  }
  leaveText(): void {
    this.text = null;
    if (!this.isAhead) return;
    // The others make room for it now.
    this.isAhead = false;
    this.space.handleUpdateText();
  }
  /** Somebody writes: the text is laid out by itself, whatever else the chart shows. False for other texts. */
  followWriting(): boolean {
    const { space, text } = this;
    if (!text || space.recalcInfo.isDue) return false;
    const isDone = ExecuteNoHistory(() => space.chartObj?.picture.followText(text) === true, null, []);
    this.isAhead ||= isDone;
    return isDone;
  }
  isInText(x: number, y: number): boolean {
    const box = this.text && this.getMovable();
    if (!box || !this.space.invertTransform) return false;
    const [px, py] = toFrame(this.space.invertTransform, x, y);
    return px >= box.x && px <= box.x + box.w && py >= box.y && py <= box.y + box.h;
  }

  // Places

  /** Where the selected part is seen. The frame of a text leaves room for the cursor. */
  getMarks(): PartMarks | null {
    const { selected, space } = this;
    const marks = selected && space.chartObj!.picture.marksOf(selected);
    return marks && selected.canWrite ? { ...marks, boxes: marks.boxes.map(withRoom) } : marks;
  }

  /** The box of the selected part, if it can be put elsewhere. */
  getMovable(): Box | null {
    return this.selected?.canMove ? (this.getMarks()?.boxes[0] ?? null) : null;
  }

  /** Moves the selected part, by millimetres of the chart. Files know no such places in the newer kinds of charts. */
  move(dx: number, dy: number): void {
    const { selected, space } = this;
    const box = selected?.canMove && !space.isChartEx() ? space.chartObj!.picture.marksOf(selected).boxes[0] : null;
    if (!selected || !box) return;
    const x = Math.max(0, Math.min(box.x + dx, space.extX - box.w));
    const y = Math.max(0, Math.min(box.y + dy, space.extY - box.h));
    selected.moveTo({ ...box, x, y }, box, space);
  }

  getState(): ChartPart | null {
    return this.selected;
  }
  setState(state: ChartPart | null): void {
    this.part = state;
  }
}
