import { VERTICAL_ANCHOR_TYPE_CENTER } from '../../common/base/codes/binary/presentationBinary.ts';
import { c_oKweCellAnchorType } from '../../common/base/codes/binary/spreadsheetDrawings.ts';
import { ControlKind, ControlSelection, ControlTextHAlign } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { CreateNoFillUniFill } from '../../common/format/fills/createFill.ts';
import { CLn } from '../../common/format/lines/CLn.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { createShape, type Place, textBoxPreset } from '../../common/shapes/create/createShape.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { CFormControlPr } from '../binary/controlItems.ts';
import { blockNamed, formulaOf } from '../charts/chartCells.ts';
import { DrawingBase } from '../drawings/DrawingBase.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { SheetMetrics } from '../view/SheetMetrics.ts';
import {
  addControl,
  changeControl,
  controlsOf,
  keepDrawing,
  kindsWithText,
  nameOfNew,
  partsOfDrawing,
  type SheetControl,
  writeLink,
} from './SheetControl.ts';

/** What people decide about a control. Cells are texts as they type them. */
export interface ControlSettings {
  readonly kind: number;
  readonly text: string;
  readonly cell: string;
  readonly entries: string;
  readonly min: number;
  readonly max: number;
  readonly inc: number;
  readonly page: number;
  readonly isMultiple: boolean;
  readonly isFirstOption: boolean;
}

const scaled: readonly number[] = [ControlKind.Spin, ControlKind.Scroll];
const withEntries: readonly number[] = [ControlKind.List, ControlKind.Drop];

/** Who has the cell: for option buttons, one of them does for all of their set. */
const ownerOfLink = (control: SheetControl): SheetControl =>
  control.kind === ControlKind.Radio ? (control.options.find(({ link }) => link) ?? control.options[0]!) : control;

export function settingsOf(control: SheetControl): ControlSettings {
  const { values, kind, scale, isMultiple, options } = control;
  return {
    kind,
    ...scale,
    isMultiple,
    text: (control.graphicObject as CShape | null)?.getDocContent()?.GetFirstParagraph()?.GetText().trim() ?? '',
    cell: ownerOfLink(control).values.fmlaLink ?? '',
    entries: values.fmlaRange ?? '',
    isFirstOption: options[0] === control,
  };
}

/** What a new control is like as long as nobody says otherwise: an option button joins those that are there. */
export function newSettings(ws: Worksheet, kind: number): ControlSettings {
  const option = kind === ControlKind.Radio ? controlsOf(ws).findLast((one) => one.kind === kind) : undefined;
  return {
    kind,
    ...{ min: 0, max: 100, inc: 1, page: 10 },
    text: '',
    cell: option ? settingsOf(option).cell : '',
    entries: '',
    isMultiple: false,
    isFirstOption: !option,
  };
}

/** The cells that a text names, as a file has them; null for no one block of cells. */
export function cellsNamed(text: string, ws: Worksheet): string | null {
  const block = blockNamed(text, ws);
  if (!block) return null;
  return block.ws === ws ? block.range.getAbsName() : formulaOf(block);
}

const valuesOf = (settings: ControlSettings, ws: Worksheet): Partial<CFormControlPr> => {
  const { kind, min, max, inc, page, isMultiple, isFirstOption, entries } = settings;
  return {
    ...(scaled.includes(kind) && { min, max, inc, page }),
    ...(withEntries.includes(kind) && { fmlaRange: cellsNamed(entries, ws) }),
    ...(kind === ControlKind.List && { selType: isMultiple ? ControlSelection.multi : ControlSelection.single }),
    ...(kind === ControlKind.Radio && { firstButton: isFirstOption || null }),
  };
};

function writeCaption(shape: CShape, text: string): void {
  const write = (): void => {
    // Files may leave the text out where there is none.
    if (!shape.getDocContent()) shape.createTextBody();
    shape.getDocContent()?.GetFirstParagraph()?.MakeSingleRunParagraph(true).AddText(text);
  };
  ExecuteNoHistory(write, null, [], true);
  shape.recalcText();
}

/** Changes a control, as a part of the step that is under way. Answers the control as it is from now on. */
export function applySettings(control: SheetControl, settings: ControlSettings): SheetControl {
  const { worksheet: ws, index, graphicObject } = control;
  const at = (place: number): SheetControl => controlsOf(ws)[place]!;
  const isRenamed = settings.text !== settingsOf(control).text;
  changeControl(control, valuesOf(settings, ws));
  const owner = ownerOfLink(at(index));
  const fmlaLink = cellsNamed(settings.cell, ws);
  if (owner.values.fmlaLink !== fmlaLink) {
    const { value, type } = owner.told;
    changeControl(owner, { fmlaLink });
    // Formulas would take an empty cell for 0, whatever people have set.
    const { link, isSourceEmpty } = at(owner.index);
    if (isSourceEmpty && value) writeLink(link, value, type);
  }
  const next = at(index);
  if (next !== control) next.follow(control);
  if (!isRenamed || !kindsWithText.includes(next.kind) || !graphicObject) return next;
  writeCaption(graphicObject as CShape, settings.text);
  return keepDrawing(next);
}

/** The shape of a control: a text without a ground and a frame. */
function blankShape(place: Place): CShape {
  const shape = createShape(textBoxPreset, place);
  const line = new CLn();
  line.setFill(CreateNoFillUniFill());
  shape.spPr!.setFill(CreateNoFillUniFill());
  shape.spPr!.setLn(line);
  return shape;
}

/** Some files tell no shape of their controls: these get one when people want to move or copy them. */
export function giveShape(control: SheetControl, metrics: SheetMetrics): void {
  if (control.graphicObject) return;
  const { x, y, w: width, h: height } = control.boxIn(metrics);
  control.graphicObject = ExecuteNoHistory(() => blankShape({ x, y, width, height }), null, [], true);
}

/** Puts a new control above the others. */
export function createControl(metrics: SheetMetrics, settings: ControlSettings, place: Place): SheetControl {
  const { sheet: ws } = metrics;
  const { kind } = settings;
  const record = ExecuteNoHistory(
    () => {
      const shape = blankShape(place);
      const drawing = new DrawingBase(ws);
      drawing.editAs = c_oKweCellAnchorType.cellanchorOneCell;
      drawing.graphicObject = shape;
      if (kindsWithText.includes(kind)) writeCaption(shape, settings.text);
      const room = shape.getBodyPr().createDuplicate();
      room.setInsets(0, 0, 0, 0);
      room.setAnchor(VERTICAL_ANCHOR_TYPE_CENTER);
      shape.txBody!.setBodyPr(room);
      drawing.takeFrame(metrics);
      return drawing.written(true);
    },
    null,
    [],
  );
  const values: Partial<CFormControlPr> = {
    objectType: kind,
    name: nameOfNew(ws),
    kept: partsOfDrawing(record),
    horiz: kind === ControlKind.Scroll && place.width > place.height ? true : null,
    textHAlign: kind === ControlKind.Button ? ControlTextHAlign.center : null,
    ...valuesOf(settings, ws),
  };
  const control = addControl(ws, Object.assign(new CFormControlPr(), values));
  return applySettings(control, settings);
}
