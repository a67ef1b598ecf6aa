import { ControlChecked, ControlKind } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { editor } from '../../common/base/globals.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { global_mouseEvent } from '../../common/view/pointer/mouse.ts';
import type { CFormControlPr } from '../binary/controlItems.ts';
import { layersOf } from '../drawings/layersOf.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import type { GridMark } from '../view/GridMark.ts';
import { type Box, mmPerPixel } from '../view/SheetMetrics.ts';
import type { WorkbookView } from '../view/WorkbookView.ts';
import { type BarParts, partsOfList, partsOfScroll } from './drawControl.ts';
import { changeControl, controlsOf, SheetControl, writeLink } from './SheetControl.ts';

type Place = readonly [x: number, y: number];
const isIn = ({ x, y, w, h }: Box, [px, py]: Place): boolean => px >= x && px < x + w && py >= y && py < y + h;

const within = ({ x, y, w, h }: Box, by: number): Box => ({ x: x + by, y: y + by, w: w - 2 * by, h: h - 2 * by });
/** In millimetres. */
const frameReach = 3;

/** An arrow that is held goes on after a while, in milliseconds. */
const firstWait = 400;
const nextWait = 90;

/** How many entries of a drop-down list are seen at once. */
const usualLines = 8;

/** People use the controls of a sheet: a click or a tap sets their values, and those of the cells behind them. */
export class ControlPointer implements GridMark {
  constructor(private readonly view: WorkbookView) {}

  /** The control at a place: one that people can press, or also one that only says or frames something. */
  controlAt(place: Place, isForUse = true): SheetControl | null {
    const { sheet, metrics } = this.view;
    if (!sheet || !metrics) return null;
    const isThere = (one: SheetControl): boolean => {
      const box = one.boxIn(metrics);
      // What is within a frame is no part of it.
      return isIn(box, place) && !(one.kind === ControlKind.GBox && isIn(within(box, frameReach), place));
    };
    const controls = layersOf(sheet).filter((one) => one instanceof SheetControl);
    return controls.findLast((one) => (isForUse ? one.isUsed : one.isShown) && isThere(one)) ?? null;
  }

  press(x: number, y: number): boolean {
    const { view } = this;
    const { left, top } = view.grid.getBoundingClientRect();
    const at = { clientX: x + left, clientY: y + top };
    const place = view.objectRender.pointer.placeAt(at);
    const control = place && this.controlAt(place);
    if (!control) return false;
    if (view.canEdit && !control.values.disabled && view.editor.close(true)) {
      view.objectRender.leave();
      this.use(control, place);
    }
    return true;
  }

  private hovered: SheetControl | null = null;
  /** The entry of a list under the mouse stands out. */
  hover(event: PointerEvent | null): void {
    const { metrics, objectRender } = this.view;
    const place = event?.pointerType === 'mouse' ? objectRender.pointer.placeAt(event) : null;
    const control = place && this.controlAt(place);
    const list = control?.kind === ControlKind.List ? control : null;
    const before = this.hovered && this.current(this.hovered);
    this.hovered = list;
    const show = (one: SheetControl, entry: number | null): void => {
      if (one.hovered === entry) return;
      one.hovered = entry;
      this.view.requestPaint();
    };
    if (before && before !== list) show(before, null);
    if (!list) return;
    const { rows, first } = partsOfList(list, list.boxIn(metrics!));
    const row = rows.findIndex((one) => isIn(one, place!));
    show(list, row < 0 ? null : first + row);
  }

  private use(control: SheetControl, place: Place): void {
    const box = control.boxIn(this.view.metrics!);
    switch (control.kind) {
      case ControlKind.CheckBox:
        this.hold(control, 'face', () => this.toggle(control));
        break;
      case ControlKind.Radio:
        this.hold(control, 'face', () => this.chooseOption(control));
        break;
      case ControlKind.Button:
        this.hold(control, 'face', () => {
          if (control.values.macro) this.view.objectRender.runMacro(control.values.macro);
        });
        break;
      case ControlKind.Spin: {
        const isMore = place[1] < box.y + box.h / 2;
        this.repeat(control, isMore ? 'more' : 'less', (one) => one.stepped(isMore ? one.scale.inc : -one.scale.inc));
        break;
      }
      case ControlKind.Scroll:
        this.scroll(control, box, place);
        break;
      case ControlKind.List:
        this.useList(control, box, place);
        break;
      default:
        // A long list may come to lie below the pointer, whose release would be meant for it.
        this.hold(control, 'face', () => this.openList(control, box));
    }
  }

  /** The entries are offered below the control. */
  private openList(control: SheetControl, { x, y, h }: Box): void {
    const { view } = this;
    const grid = view.grid.getBoundingClientRect();
    const { left, top } = view.objectRender.originAt(x, y) ?? { left: 0, top: 0 };
    const scale = view.zoom / mmPerPixel;
    const choose = (row: number): void => this.choose(control, [row]);
    editor?.sendEvent(
      'kwe_onShowControlList',
      grid.left + left + x * scale,
      grid.top + top + (y + h) * scale,
      control.entries,
      control.chosen,
      choose,
      control.values.dropLines || usualLines,
    );
  }

  private toggle(control: SheetControl): void {
    // Its cell is in another workbook, which nobody can write from here.
    if (control.values.fmlaLink?.includes('[')) return;
    const isOn = control.checked === ControlChecked.Unchecked;
    const checked = isOn ? ControlChecked.Checked : ControlChecked.Unchecked;
    this.set(control, { checked }, Number(isOn), CellValueType.Bool);
  }

  /** The other options of its set are chosen no longer. */
  private chooseOption(control: SheetControl): void {
    const { options } = control;
    const link = options.find((one) => one.link)?.link ?? null;
    this.view.edit(() => {
      for (const one of options) {
        const checked = one === control ? ControlChecked.Checked : null;
        if (one.values.checked !== checked) changeControl(one, { checked });
      }
      writeLink(link, options.indexOf(control) + 1, CellValueType.Number);
    });
  }

  /** Records what a control holds now, with its cell: one step to undo, or a part of the last one. */
  private set(
    control: SheetControl,
    change: Partial<CFormControlPr>,
    value: number | null,
    type: CellValueType = CellValueType.Number,
    isJoined = false,
  ): void {
    if (isJoined) sheetHistory().JoinNextPoint();
    this.view.edit(() => {
      const { link } = control;
      changeControl(control, change);
      if (value !== null) writeLink(link, value, type);
    });
  }

  private choose(control: SheetControl, rows: readonly number[]): void {
    if (control.isMultiple) {
      const multiSel = rows.map((row) => row + 1).join(', ');
      this.set(control, { multiSel }, null);
    } else this.set(control, { sel: rows[0]! + 1 }, rows[0]! + 1);
  }

  private useList(control: SheetControl, box: Box, place: Place): void {
    const { rows, first, bar } = partsOfList(control, box);
    const row = rows.findIndex((one) => isIn(one, place));
    if (row >= 0) {
      const chosen = first + row;
      // A finger has no keys: it adds to what is chosen.
      const isAlone = control.isExtended && !this.view.isTouch && !global_mouseEvent.CtrlKey;
      if (!control.isMultiple || isAlone) this.choose(control, [chosen]);
      else {
        const others = control.chosen.filter((one) => one !== chosen);
        const isAdded = others.length === control.chosen.length;
        this.choose(
          control,
          (isAdded ? [...others, chosen] : others).toSorted((one, other) => one - other),
        );
      }
      return;
    }
    if (!bar) return;
    const last = control.entries.length - rows.length;
    const go = (top: number): void => {
      control.top = Math.min(last, Math.max(0, Math.round(top)));
      this.view.requestPaint();
    };
    const [part, direction] = this.partOf(bar, place, false);
    if (part === 'thumb') this.drag(bar, place, false, (share) => go(share * last));
    else {
      const by = part === 'track' ? Math.max(1, Math.floor(rows.length / 2)) : 1;
      this.keep(control, part === 'track' ? null : direction > 0 ? 'more' : 'less', () =>
        go(control.top + by * direction),
      );
    }
  }

  private scroll(control: SheetControl, box: Box, place: Place): void {
    const isAcross = control.values.horiz === true;
    const bar = partsOfScroll(control, box);
    const [part, direction] = this.partOf(bar, place, isAcross);
    const { min, max, inc, page } = control.scale;
    if (max <= min) return;
    if (part === 'thumb') {
      const go = this.startSteps(control);
      this.drag(bar, place, isAcross, (share) => go(() => Math.round(min + share * (max - min))));
    } else if (part === 'track')
      this.repeat(control, null, (one) => {
        // It stops where the pointer is.
        const [, still] = this.partOf(partsOfScroll(one, box), place, isAcross);
        return still === direction ? one.stepped(page * direction) : one.value;
      });
    else this.repeat(control, direction > 0 ? 'more' : 'less', (one) => one.stepped(inc * direction));
  }

  /** What of a bar is at a place, and the way to go from there. */
  private partOf(
    { less, more, thumb }: BarParts,
    place: Place,
    isAcross: boolean,
  ): [part: string, direction: 1 | 0 | -1] {
    if (isIn(less, place)) return ['arrow', -1];
    if (isIn(more, place)) return ['arrow', 1];
    if (isIn(thumb, place)) return ['thumb', 0];
    const isBefore = isAcross ? place[0] < thumb.x : place[1] < thumb.y;
    return ['track', isBefore ? -1 : 1];
  }

  // Holding

  /** A changed control is another object at the same place. */
  private current(control: SheetControl): SheetControl {
    const controls = controlsOf(control.worksheet);
    return controls.includes(control) ? control : (controls[control.index] ?? control);
  }

  private release(run: () => void): void {
    // A tap is over when one hears of it.
    if (this.view.isTouch) {
      run();
      return;
    }
    const end = (): void => {
      removeEventListener('pointerup', end);
      removeEventListener('pointercancel', end);
      run();
    };
    addEventListener('pointerup', end);
    addEventListener('pointercancel', end);
  }

  private hold(control: SheetControl, part: SheetControl['pressed'], done: () => void): void {
    control.pressed = part;
    this.view.requestPaint();
    this.release(() => {
      control.pressed = null;
      done();
      this.view.requestPaint();
    });
  }

  /** Does something once, and again for as long as the pointer is held. */
  private keep(control: SheetControl, part: SheetControl['pressed'], step: () => void): void {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const next = (wait: number): void => {
      step();
      timer = setTimeout(() => next(nextWait), wait);
    };
    control.pressed = part;
    next(firstWait);
    this.release(() => {
      clearTimeout(timer);
      this.current(control).pressed = null;
      this.view.requestPaint();
    });
  }
  private repeat(control: SheetControl, part: SheetControl['pressed'], next: (control: SheetControl) => number): void {
    const go = this.startSteps(control);
    this.keep(control, part, () => go(next));
  }

  /** Values that follow each other while something is held are one step to undo. Once one was refused, no other is tried. */
  private startSteps(control: SheetControl): (next: (control: SheetControl) => number) => void {
    let isJoined = false;
    let isRefused = false;
    return (next) => {
      const now = this.current(control);
      const value = next(now);
      if (isRefused || value === now.value) return;
      this.set(now, { val: value }, value, undefined, isJoined);
      isJoined = true;
      isRefused = this.current(control).value !== value;
    };
  }

  /** Follows a thumb; the callback hears how far it is along its way. */
  private drag({ track, thumb }: BarParts, from: Place, isAcross: boolean, follow: (share: number) => void): void {
    if (this.view.isTouch) return;
    const [start, room] = isAcross ? [thumb.x - track.x, track.w - thumb.w] : [thumb.y - track.y, track.h - thumb.h];
    const move = (event: PointerEvent): void => {
      const place = this.view.objectRender.pointer.placeAt(event);
      if (!place || room <= 0) return;
      const by = isAcross ? place[0] - from[0] : place[1] - from[1];
      follow(Math.min(1, Math.max(0, (start + by) / room)));
    };
    addEventListener('pointermove', move);
    this.release(() => removeEventListener('pointermove', move));
  }
}
