import { VERTICAL_ANCHOR_TYPE_TOP } from '../../common/base/codes/binary/presentationBinary.ts';
import { c_oSer_DrawingType as DrawingItem } from '../../common/base/codes/binary/spreadsheetDrawings.ts';
import {
  ControlChecked,
  ControlKind,
  ControlSelection,
  c_oSerWorksheetsTypes as SheetItem,
  c_oSerControlTypes as T,
} from '../../common/base/codes/binary/spreadsheetSheet.ts';
import {
  align_Center,
  align_Distributed,
  align_Justify,
  align_Left,
  align_Right,
} from '../../common/base/codes/textFormatting.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { type KeptItem, type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import type { CBodyPr } from '../../common/format/text/CBodyPr.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { changeItems } from '../belongings/itemBytes.ts';
import { type CFormControlPr, readControl, writeControl } from '../binary/controlItems.ts';
import { rangesOf, usedPart } from '../charts/chartCells.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { DrawingBase } from '../drawings/DrawingBase.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Box, SheetMetrics } from '../view/SheetMetrics.ts';
import { boxSide, captionStart, drawControl } from './drawControl.ts';

/** Kinds that people press. */
const usedKinds: readonly number[] = [
  ControlKind.CheckBox,
  ControlKind.Radio,
  ControlKind.Button,
  ControlKind.Spin,
  ControlKind.Scroll,
  ControlKind.List,
  ControlKind.Drop,
];
const shownKinds: readonly number[] = [...usedKinds, ControlKind.Label, ControlKind.GBox];
export const kindsWithText: readonly number[] = [
  ControlKind.CheckBox,
  ControlKind.Radio,
  ControlKind.Button,
  ControlKind.Label,
  ControlKind.GBox,
];
/** Alignments of paragraphs, by the numbers that controls have for them. */
const alignments = [align_Left, align_Center, align_Right, align_Justify, align_Distributed] as const;
/** A list of whole columns ends with their last cell, and has no more entries than somebody looks through. */
const mostEntries = 10_000;

/** Something of a sheet by which people set the value of a cell. */
export class SheetControl extends DrawingBase {
  readonly isControl = true;
  /** How far a list is scrolled. */
  top = 0;
  /** The entry of a list under the mouse. */
  hovered: number | null = null;
  /** The part that is held down, for as long as it is. */
  pressed: 'more' | 'less' | 'face' | null = null;

  constructor(
    sheet: Worksheet,
    /** What the sheet keeps of it, and its place among the others. */
    readonly bytes: Uint8Array,
    public index: number,
  ) {
    super(sheet);
    this.values = readControl(bytes);
    this.load(this.values.drawing);
  }
  readonly values: CFormControlPr;

  get kind(): number {
    return this.values.objectType ?? -1;
  }
  override get isShown(): boolean {
    return shownKinds.includes(this.kind);
  }
  get isUsed(): boolean {
    return usedKinds.includes(this.kind);
  }
  override get isPrinted(): boolean {
    return this.isShown && this.values.print !== false;
  }

  // The cell that it sets

  /** The cell with the value; null without one, or where that is in another workbook. */
  get link(): Reading | null {
    const { fmlaLink } = this.values;
    const [link] = fmlaLink && !fmlaLink.includes('[') ? rangesOf(fmlaLink, this.worksheet) : [];
    return link ?? null;
  }
  /** The cell from which it takes its value: one option button has it for all of its set. */
  get source(): Reading | null {
    return this.kind === ControlKind.Radio ? (this.options.find(({ link }) => link)?.link ?? null) : this.link;
  }
  get isSourceEmpty(): boolean {
    const { source } = this;
    let isEmpty = source !== null;
    source?.ws._getCellNoEmpty(source.range.r1, source.range.c1, (cell) => {
      isEmpty = !cell?.hasContent();
    });
    return isEmpty;
  }
  /** What the cell says, if that is a number, a logical value or an error. */
  private get linked(): { type: number; number: number } | null {
    const { source } = this;
    let found: { type: number; number: number } | null = null;
    source?.ws._getCellNoEmpty(source.range.r1, source.range.c1, (cell) => {
      const number = cell?.getNumberValue() ?? null;
      if (cell && (cell.type === CellValueType.Error || number !== null))
        found = { type: cell.type, number: number ?? 0 };
    });
    return found;
  }

  /** The option buttons of which one is chosen: from one that begins a set up to the next such. */
  get options(): readonly SheetControl[] {
    const all = controlsOf(this.worksheet).filter(({ kind }) => kind === ControlKind.Radio);
    const own = all.indexOf(this);
    const begins = ({ values }: SheetControl): boolean => values.firstButton === true;
    const first = Math.max(
      0,
      all.findLastIndex((one, place) => place <= own && begins(one)),
    );
    const next = all.findIndex((one, place) => place > own && begins(one));
    return all.slice(first, next < 0 ? undefined : next);
  }

  /** One of `ControlChecked`. The cell is right where it says something. */
  get checked(): number {
    if (this.kind === ControlKind.Radio) {
      const { options } = this;
      const chosen = this.linked?.number;
      const isChosen =
        chosen === undefined ? this.values.checked === ControlChecked.Checked : options[chosen - 1] === this;
      return isChosen ? ControlChecked.Checked : ControlChecked.Unchecked;
    }
    const { linked } = this;
    if (!linked) return this.values.checked ?? ControlChecked.Unchecked;
    if (linked.type === CellValueType.Error) return ControlChecked.Mixed;
    return linked.number ? ControlChecked.Checked : ControlChecked.Unchecked;
  }

  /** The ends of the value and its steps, as files mean them where they say nothing. */
  get scale(): { min: number; max: number; inc: number; page: number } {
    const { min, max, inc, page } = this.values;
    return { min: min ?? 0, max: max ?? 100, inc: inc ?? 1, page: page ?? 10 };
  }
  /** An empty cell counts as 0; one with a text says nothing. */
  get value(): number {
    return this.linked?.number ?? (this.isSourceEmpty ? 0 : (this.values.val ?? 0));
  }
  /** Another value that is a number of steps away, within the ends. */
  stepped(by: number): number {
    const { min, max } = this.scale;
    return Math.min(Math.max(this.value + by, min), max);
  }

  // Entries to choose from

  get entries(): string[] {
    const { itemLst, fmlaRange } = this.values;
    if (itemLst.length || !fmlaRange) return itemLst;
    const entries: string[] = [];
    for (const reading of rangesOf(fmlaRange, this.worksheet)) {
      const { r1, c1, r2, c2 } = usedPart(reading);
      for (let row = r1; row <= r2 && entries.length < mostEntries; row++)
        for (let col = c1; col <= c2; col++) {
          let entry = '';
          reading.ws._getCellNoEmpty(row, col, (cell) => {
            entry = cell?.getValue() ?? '';
          });
          entries.push(entry);
        }
    }
    return entries;
  }
  get isMultiple(): boolean {
    const { selType } = this.values;
    return this.kind === ControlKind.List && (selType ?? ControlSelection.single) !== ControlSelection.single;
  }
  /** A press chooses one entry alone, unless the Ctrl key is held. */
  get isExtended(): boolean {
    return this.isMultiple && this.values.selType === ControlSelection.extended;
  }
  /** The places of the chosen entries, counted from 0 on. */
  get chosen(): number[] {
    const { sel, multiSel } = this.values;
    if (!this.isMultiple) return [(this.linked?.number ?? sel ?? 0) - 1].filter((place) => place >= 0);
    return (multiSel ?? '')
      .split(',')
      .map((part) => Number.parseInt(part, 10) - 1)
      .filter((place) => place >= 0);
  }

  /** What its cell is told of it. */
  get told(): { value: number; type: CellValueType } {
    const isChecked = ({ checked }: SheetControl): boolean => checked === ControlChecked.Checked;
    const of = (value: number): { value: number; type: CellValueType } => ({ value, type: CellValueType.Number });
    switch (this.kind) {
      case ControlKind.CheckBox:
        return { value: Number(isChecked(this)), type: CellValueType.Bool };
      case ControlKind.Radio:
        return of(this.options.findIndex(isChecked) + 1);
      case ControlKind.List:
      case ControlKind.Drop:
        return of(this.isMultiple ? 0 : (this.chosen[0] ?? -1) + 1);
      default:
        return of(this.value);
    }
  }

  /** What a file says otherwise by now, as its cell has changed without it. */
  private get news(): Partial<CFormControlPr> {
    const { isMultiple, kind, values } = this;
    switch (kind) {
      case ControlKind.CheckBox:
      case ControlKind.Radio: {
        const { checked } = this;
        return checked === (values.checked ?? ControlChecked.Unchecked) ? {} : { checked };
      }
      case ControlKind.Spin:
      case ControlKind.Scroll:
        return !this.linked || this.value === (values.val ?? 0) ? {} : { val: Math.round(this.stepped(0)) };
      case ControlKind.List:
      case ControlKind.Drop: {
        const sel = this.told.value;
        const isEntry = Number.isInteger(sel) && sel <= mostEntries;
        return isMultiple || !isEntry || sel === (values.sel ?? 0) ? {} : { sel };
      }
      default:
        return {};
    }
  }
  /** What a file gets of it. */
  get saved(): Uint8Array {
    const { bytes, news } = this;
    return Object.keys(news).length ? this.bytesWith(news) : bytes;
  }
  bytesWith(change: Partial<CFormControlPr>): Uint8Array {
    return writeControl(Object.assign(readControl(this.bytes), change));
  }

  // On screen and on paper

  override draw(graphics: CGraphicsBase): void {
    const { graphicObject } = this;
    const shape = kindsWithText.includes(this.kind) && graphicObject instanceof CShape ? graphicObject : null;
    if (shape && !this.isTextReady) this.makeRoomForText(shape);
    shape?.recalculate();
    // A text stands on its button; elsewhere, what is pressed stands on the ground that the shape may have.
    const isOnFace = this.kind === ControlKind.Button;
    if (!isOnFace) shape?.draw(graphics);
    drawControl(graphics, this, this.box);
    if (isOnFace) shape?.draw(graphics);
  }
  /** How long its text is, in its first line. */
  get textLength(): number {
    const line = (this.graphicObject as CShape | null)?.getDocContent()?.GetFirstParagraph()?.Lines[0];
    return line?.Ranges[0]?.W ?? 0;
  }
  /** Where it stands, in millimetres of the sheet. */
  private box: Box = { x: 0, y: 0, w: 0, h: 0 };
  override place(metrics: SheetMetrics): void {
    this.box = this.boxIn(metrics);
    super.place(metrics);
  }
  private isTextReady = false;
  /** What the file says of the room around the text: here, a box stands there. */
  private ownRoom: CBodyPr | null = null;
  private makeRoomForText(shape: CShape): void {
    this.isTextReady = true;
    const isFrame = this.kind === ControlKind.GBox;
    if (this.kind === ControlKind.Button) this.alignCaption(shape);
    if (!isFrame && this.kind !== ControlKind.CheckBox && this.kind !== ControlKind.Radio) return;
    const { txBody } = shape;
    const room = txBody?.bodyPr?.createDuplicate();
    if (!txBody || !room) return;
    this.ownRoom = txBody.bodyPr;
    room.setInsets(isFrame ? captionStart : boxSide * 1.6, 0, 0, 0);
    if (isFrame) room.setAnchor(VERTICAL_ANCHOR_TYPE_TOP);
    ExecuteNoHistory(() => txBody.setBodyPr(room), null, []);
    shape.recalcText();
  }

  /** A button says itself how its text is aligned. */
  private alignCaption(shape: CShape): void {
    const { textHAlign } = this.values;
    const align = textHAlign === null ? undefined : alignments[textHAlign];
    const content = shape.getDocContent();
    if (align === undefined || !content) return;
    ExecuteNoHistory(() => content.SetParagraphAlign(align), null, []);
    shape.recalcText();
  }

  /** Takes over the drawing of another one, which is the same control before a change. */
  follow(other: SheetControl): void {
    this.graphicObject = other.graphicObject;
    this.isTextReady = other.isTextReady;
    this.ownRoom = other.ownRoom;
  }
  override written(isDrawingChanged: boolean): Uint8Array {
    const { txBody } = (this.graphicObject as CShape | null) ?? {};
    const { ownRoom } = this;
    if (!txBody || !ownRoom) return super.written(isDrawingChanged);
    const shown = txBody.bodyPr;
    const put = (room: CBodyPr | null): void => ExecuteNoHistory(() => txBody.setBodyPr(room), null, []);
    put(ownRoom);
    try {
      return super.written(isDrawingChanged);
    } finally {
      put(shown);
    }
  }
  override isUseInDocument(): boolean {
    return controlsOf(this.worksheet).includes(this);
  }
}

/** A control that names several cells sets them all; nobody has a use for more. */
const mostLinked = 1000;

export function writeLink(link: Reading | null, value: number, type: CellValueType): void {
  if (!link) return;
  const { r1, r2, c1, c2 } = link.range;
  const columns = c2 - c1 + 1;
  const count = Math.min((r2 - r1 + 1) * columns, mostLinked);
  for (let at = 0; at < count; at++)
    link.ws._getCell(r1 + Math.floor(at / columns), c1 + (at % columns), (cell) =>
      cell.recordValueChange(() => {
        cell.setFormulaInternal(null);
        cell.setTypeInternal(type);
        cell.setValueNumberInternal(value);
      }),
    );
}

const known = new WeakMap<Worksheet, { kept: KeptItems; controls: readonly SheetControl[] }>();

/** The controls of a sheet. One that did not change is the same as before. */
export function controlsOf(ws: Worksheet): readonly SheetControl[] {
  const kept = keptOf(ws);
  const before = known.get(ws);
  if (before?.kept === kept) return before.controls;
  const controls: SheetControl[] = [];
  let place = 0;
  for (const { item, bytes } of kept) {
    if (item !== SheetItem.Controls) continue;
    changeItems(bytes, items, (part, value) => {
      if (part !== T.Control) return value;
      const isSame = (one: SheetControl | undefined): one is SheetControl =>
        one?.bytes.length === value.length && one.bytes.every((byte, at) => byte === value[at]);
      // One that is gone leaves those behind it as they were.
      if (!isSame(before?.controls[place]) && isSame(before?.controls[place + 1])) place++;
      const old = before?.controls[place++];
      const control = isSame(old) ? old : new SheetControl(ws, value.slice(), controls.length);
      if (old && control !== old) {
        Object.assign(control, { top: old.top, hovered: old.hovered, pressed: old.pressed });
        control.standLike(old);
      }
      control.index = controls.length;
      controls.push(control);
      return value;
    });
  }
  known.set(ws, { kept, controls });
  return controls;
}

/** What a sheet keeps, with its controls as the function answers them; null leaves one out. */
export function keptWith(ws: Worksheet, next: (control: SheetControl) => Uint8Array | null): KeptItem[] {
  const controls = controlsOf(ws).values();
  return keptOf(ws).map((one) => {
    if (one.item !== SheetItem.Controls) return one;
    const list = changeItems(one.bytes, items, (part, value) =>
      part === T.Control ? next(controls.next().value!) : value,
    );
    return { item: one.item, bytes: list.slice() };
  });
}

/** The controls of a sheet for a file: programs show what it says of each until its cell changes. */
export const controlsToSave = (ws: Worksheet): Uint8Array[] =>
  keptWith(ws, ({ saved }) => saved).flatMap(({ item, bytes }) => (item === SheetItem.Controls ? [bytes] : []));

/** Gives a control other values, as a part of the step that is under way. */
export const changeControl = (control: SheetControl, change: Partial<CFormControlPr>): void =>
  replaceControl(control, control.bytesWith(change));

export const removeControl = (control: SheetControl): void => replaceControl(control, null);

/** The parts of a control that a drawing has: where it stands, and its text. */
export function partsOfDrawing(record: Uint8Array): KeptItem[] {
  const part = (isDrawing: boolean): Uint8Array =>
    changeItems(record, items, (item, value) =>
      isDrawing === (item === DrawingItem.pptxDrawing) ? value : null,
    ).slice();
  return [
    { item: T.ControlAnchor, bytes: part(false) },
    { item: T.Shape, bytes: part(true) },
  ];
}

/** What is kept of a control, with its drawing as it is now. */
const keptWithDrawing = (control: SheetControl): KeptItem[] => [
  ...keptOf(control.values).filter(({ item }) => item !== T.ControlAnchor && item !== T.Shape),
  ...partsOfDrawing(control.written(true)),
];

/** The drawing of a control has changed, or its place. Answers the control as it is from now on. */
export function keepDrawing(control: SheetControl): SheetControl {
  const { worksheet: ws, index } = control;
  changeControl(control, { kept: keptWithDrawing(control) });
  const next = controlsOf(ws)[index]!;
  if (next !== control) next.follow(control);
  return next;
}

/** Other drawings and controls lie beneath it now. Answers the control as it is from now on. */
export function keepPlace(control: SheetControl, place: number): SheetControl {
  changeControl(control, { place });
  const next = controlsOf(control.worksheet)[control.index]!;
  if (next !== control) next.follow(control);
  return next;
}

/** Puts a control above the others. */
export function addControl(ws: Worksheet, control: CFormControlPr): SheetControl {
  const memory = new CMemory(true);
  memory.Init(1024);
  const list = keptOf(ws).find(({ item }) => item === SheetItem.Controls);
  if (list) memory.WriteBuffer(list.bytes);
  items.bytes(memory, T.Control, writeControl(control));
  const next = { item: SheetItem.Controls, bytes: memory.GetDataUint8().slice() };
  changeBelongings(ws, () => {
    ws.kept = [...keptOf(ws).filter((one) => one !== list), next];
  });
  return controlsOf(ws).at(-1)!;
}

/** Puts a copy of a control, of which there are the bytes, at a place of the sheet, which may depend on its width. */
export function pasteControl(
  metrics: SheetMetrics,
  bytes: Uint8Array,
  placeOf: (width: number) => { x: number; y: number },
): SheetControl {
  const { sheet } = metrics;
  const copy = new SheetControl(sheet, bytes, -1);
  copy.place(metrics);
  ExecuteNoHistory(
    () => {
      const frame = copy.graphicObject?.spPr?.xfrm;
      const { x, y } = placeOf(frame?.extX ?? 0);
      frame?.setOffX(x);
      frame?.setOffY(y);
      copy.takeFrame(metrics);
    },
    null,
    [],
  );
  const name = nameOfNew(sheet);
  // It joins the options that are there.
  const values = { name, firstButton: null, place: null, kept: keptWithDrawing(copy) };
  return addControl(sheet, Object.assign(copy.values, values));
}
export const nameOfNew = (ws: Worksheet): string => `Control ${controlsOf(ws).length + 1}`;

function replaceControl(control: SheetControl, next: Uint8Array | null): void {
  const { worksheet: ws } = control;
  changeBelongings(ws, () => {
    ws.kept = keptWith(ws, (one) => (one === control ? next : one.bytes));
  });
}
