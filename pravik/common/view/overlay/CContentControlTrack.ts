import { c_oKweContentControlSpecificType as Kind } from '../../base/codes/binary/documentControls.ts';
import { translateManager } from '../../base/translateManager.ts';
import { type CMatrix, global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import type { OutlinePath } from '../../graphics/CPolygon.ts';
import type { ContentControls } from './ContentControls.ts';
import { CPolygonCC, type FrameRect } from './CPolygonCC.ts';
import {
  CCButtonType,
  CONTENT_CONTROL_HEADER_MOVER_W,
  CONTENT_CONTROL_TRACK_H,
  ContentControlTrack,
  type ControlButton,
  rectMoveWidthPx,
} from './controlButtons.ts';

/** What a frame asks of its control. */
export interface FramedControl {
  readonly Id: string;
  GetSpecificType(): number;
  IsForm(): boolean;
  IsFixedForm?(): boolean;
  /** The person who fills the document in may fill this field. */
  CheckVelformUserMaster?(): boolean;
  GetAlias(): string;
  GetColor(): { r: number; g: number; b: number } | undefined;
  Get_ParentTextTransform?(): CMatrix | null;
  GetContentControlPr?(): object;
}

/** What a control covers, in millimetres: around blocks a rectangle for each page, within a paragraph an outline. */
export interface BlockRect {
  readonly Page: number;
  readonly X: number;
  readonly Y: number;
  readonly R: number;
  readonly B: number;
}
export type ControlGeometry =
  | { readonly rects: readonly BlockRect[]; readonly paths?: undefined }
  | { readonly paths: readonly OutlinePath[]; readonly rects?: undefined };

/** A form that stands in a frame of its own. */
export interface FormInfo {
  readonly bounds: { readonly x: number; readonly y: number; readonly w: number; readonly h: number };
  readonly MoveRectH?: number;
}

/** What of a frame lies under a point. */
export interface FrameHit {
  readonly frame: CContentControlTrack;
  readonly part: 'arrow' | 'button' | 'header' | 'handle';
  readonly index: number;
  /** Where a menu of the button opens. */
  readonly x: number;
  readonly y: number;
}

const tolerance = 1e-5;
/** Pixels for a millimetre: where letters are smaller, a title would cover several lines. */
const leastScale = 2.7;
const isNear = (one: number, other: number): boolean => Math.abs(one - other) <= tolerance;
const isWithin = ({ X, Y, W, H }: FrameRect, x: number, y: number): boolean => x > X && x < X + W && y > Y && y < Y + H;

/** The frame of one control, with a header above it: a handle, the title, and buttons. */
export class CContentControlTrack {
  type = 0;
  isForm = false;
  isFixedForm = false;
  formInfo: FormInfo | null = null;
  /** How the header looks: 1 while the control is dragged, −1 at rest. */
  visualState = -1;
  /** Text that is only moved has an offset; one that is turned a transform. */
  OffsetX = 0;
  OffsetY = 0;
  transform: CMatrix | null = null;
  invertTransform: CMatrix | null = null;
  Pos = { X: 0, Y: 0, Page: 0 };
  Buttons: ControlButton[] = [];
  pluginButtons: readonly string[] = [];
  Name = '';
  Color: { r: number; g: number; b: number } | undefined = undefined;
  HoverButtonIndex = -2;
  ActiveButtonIndex = -2;
  IsNoButtons = false;
  IsFillFormsMode = false;
  isLocked = false;
  geom: ControlGeometry = { rects: [] };

  constructor(
    readonly parent: ContentControls,
    readonly base: FramedControl,
    readonly state: number,
    geometry: ControlGeometry,
  ) {
    this.UpdateGeom(geometry);
  }

  get rects(): readonly BlockRect[] | undefined {
    return this.geom.rects;
  }
  get paths(): readonly OutlinePath[] | undefined {
    return this.geom.paths;
  }

  /** The control lies elsewhere now, or its settings are others. */
  UpdateGeom(geometry: ControlGeometry): void {
    const { base, parent } = this;
    this.geom = geometry;
    this.type = base.GetSpecificType();
    this.isForm = base.IsForm();
    this.Name = this.type === Kind.TOC ? translateManager.getValue('Table of Contents') : base.GetAlias();
    this.Color = base.GetColor();
    Object.assign(this, parent.modeOf(base));
    const [rect] = geometry.rects ?? [];
    const [path] = geometry.paths ?? [];
    if (rect) this.Pos = { X: rect.X, Y: rect.Y, Page: rect.Page };
    else if (path) {
      const Y = Math.min(...path.Points.map((point) => point.Y));
      const X = Math.min(...path.Points.filter((point) => point.Y === Y).map((point) => point.X));
      this.Pos = { X, Y, Page: path.Page };
    }
    this.UpdateTransform();
    this.CalculateButtons();
  }

  UpdateTransform(): void {
    this.OffsetX = 0;
    this.OffsetY = 0;
    this.isFixedForm = this.base.IsFixedForm?.() ?? false;
    const matrix = this.base.Get_ParentTextTransform?.() ?? null;
    this.transform = null;
    this.invertTransform = null;
    if (!matrix || matrix.IsIdentity()) return;
    if (matrix.IsIdentity2()) {
      this.OffsetX = matrix.tx;
      this.OffsetY = matrix.ty;
      return;
    }
    this.transform = matrix;
    this.invertTransform = global_MatrixTransformer.Invert(matrix);
  }

  IsNoUseButtons(): boolean {
    if (this.IsNoButtons || this.base.CheckVelformUserMaster?.() === false) return true;
    return this.type === Kind.TOC && this.IsFillFormsMode;
  }

  CalculateButtons(): void {
    const own = {
      [Kind.TOC]: CCButtonType.Toc,
      [Kind.Signature]: CCButtonType.Signature,
      [Kind.Picture]: CCButtonType.Image,
    };
    const button = (own as Record<number, number | undefined>)[this.type];
    this.Buttons = this.IsNoUseButtons() ? [] : [...(button === undefined ? [] : [button]), ...this.pluginButtons];
  }

  /** Shows more buttons of plug-ins; gives the number of new ones. Forms have none. */
  addPluginButtons(buttons: readonly string[]): number {
    const added = this.isForm ? [] : buttons.filter((button) => !this.pluginButtons.includes(button));
    this.setPluginButtons([...this.pluginButtons, ...added]);
    return added.length;
  }
  setPluginButtons(buttons: readonly string[]): void {
    this.pluginButtons = buttons;
    this.CalculateButtons();
  }

  // The parts of the header, in millimetres: what is drawn is what is hit

  CalculateNameRect(koefX: number, koefY: number): FrameRect | null {
    if (!this.Name || (this.parent.isForFingers && koefY < leastScale)) return null;
    const { X, Y } = this.Pos;
    const H = CONTENT_CONTROL_TRACK_H / koefY;
    const W = (this.parent.measure(this.Name) + 9) / koefX;
    const left = this.hasHandle ? CONTENT_CONTROL_HEADER_MOVER_W / koefX : 0;
    return { X: X + left, Y: Y - H, W, H };
  }

  /** Fingers drag no controls, and beside a box a handle would only cover the next one. */
  private get hasHandle(): boolean {
    if (this.type === Kind.CheckBox) return false;
    return !this.IsNoUseButtons() && !this.IsFillFormsMode && !this.isFixedForm && !this.parent.isForFingers;
  }

  CalculateMoveRect(koefX: number, koefY: number, isCheckTrack = false): FrameRect | null {
    const { X, Y } = this.Pos;
    const H = CONTENT_CONTROL_TRACK_H / koefY;
    if (!this.hasHandle) return isCheckTrack ? { X, Y: Y - H, W: 0, H } : null;
    const { formInfo } = this;
    if (formInfo?.MoveRectH) {
      const W = rectMoveWidthPx / koefX;
      return { X: X - W, Y: formInfo.bounds.y, W, H: formInfo.MoveRectH };
    }
    const W = CONTENT_CONTROL_HEADER_MOVER_W / koefX;
    return this.Name || this.Buttons.length ? { X, Y: Y - H, W, H } : { X: X - W, Y, W, H };
  }

  /** The squares of the buttons, one behind the other. */
  buttonRects(koefX: number, koefY: number): FrameRect[] {
    const [W, H] = [CONTENT_CONTROL_TRACK_H / koefX, CONTENT_CONTROL_TRACK_H / koefY];
    if (this.formInfo) {
      const { x, y, w, h } = this.formInfo.bounds;
      return this.Buttons.slice(0, 1).map(() => ({ X: x + (w - W) / 2, Y: y + (h - H) / 2, W, H }));
    }
    const origin = this.CalculateNameRect(koefX, koefY) ?? this.CalculateMoveRect(koefX, koefY, true);
    return origin ? this.Buttons.map((_, index) => ({ X: origin.X + origin.W + index * W, Y: origin.Y, W, H })) : [];
  }

  getButton(
    xPos: number,
    yPos: number,
    koefX: number,
    koefY: number,
  ): { index: number; x: number; y: number; button: ControlButton } | null {
    const rects = this.buttonRects(koefX, koefY);
    const index = rects.findIndex((rect) => isWithin(rect, xPos, yPos));
    if (index < 0) return null;
    const { X, Y, H } = rects[index]!;
    const [dx, dy] = this.formInfo ? [0, 0] : [this.OffsetX, this.OffsetY];
    return { index, x: X + dx, y: Y + H + dy, button: this.Buttons[index]! };
  }

  /** The arrow of a list is behind the buttons in their order; any other place is the title. */
  buttonAt(index: number): ControlButton {
    const own = this.Buttons[index];
    if (own !== undefined) return own;
    if (index !== this.Buttons.length) return CCButtonType.Name;
    if (this.type === Kind.ComboBox || this.type === Kind.DropDownList) return CCButtonType.Combo;
    return this.type === Kind.DateTime ? CCButtonType.Date : CCButtonType.Name;
  }

  /** What the interface gets when a button is pressed. */
  GetButtonObj(index: number): {
    obj: FramedControl;
    type: number;
    button: ControlButton;
    isForm: boolean;
    pr: object | null;
  } {
    const { base, type, isForm } = this;
    return { obj: base, type, button: this.buttonAt(index), isForm, pr: base.GetContentControlPr?.() ?? null };
  }

  // The outline

  /** The outlines on a page. */
  outlines(page: number, koef: number): CPolygonCC[] {
    const rects = this.rects?.map(({ Page, X, Y, R, B }) => ({
      Page,
      Points: [
        { X, Y },
        { X: R, Y },
        { X: R, Y: B },
        { X, Y: B },
      ],
    }));
    const paths = rects ?? this.paths ?? [];
    return paths.flatMap(({ Page, Points }, index) => {
      if (Page !== page) return [];
      const polygon = new CPolygonCC();
      polygon.init(this, koef, index, paths.length);
      for (const { X, Y } of Points) polygon.lineTo(X, Y);
      polygon.calcDirections();
      return polygon;
    });
  }

  get ComboRect(): FrameRect | null {
    return this.comboRect(this.parent.koef);
  }

  comboRect(koef: number): FrameRect | null {
    const page = (this.rects ?? this.paths)?.at(-1)?.Page;
    if (page === undefined || this.parent.isForFingers) return null;
    return this.outlines(page, koef).at(-1)?.rectCombo ?? null;
  }

  /** What of the frame lies under a point of a page. The control itself is no part of it. */
  hit(x: number, y: number, page: number): FrameHit | null {
    if (this.state !== ContentControlTrack.In) return null;
    const { koef } = this.parent;
    const [left, top] = [x - this.OffsetX, y - this.OffsetY];
    const { invertTransform: inverse } = this;
    const own = inverse ? inverse.TransformPointX(left, top) : left;
    const down = inverse ? inverse.TransformPointY(left, top) : top;
    const found = (part: FrameHit['part'], index: number, rect: FrameRect): FrameHit => ({
      frame: this,
      part,
      index,
      x: rect.X,
      y: rect.Y + rect.H,
    });
    const arrow = this.comboRect(koef);
    if (arrow && (this.rects ?? this.paths)!.at(-1)!.Page === page && isWithin(arrow, own, down))
      return found('arrow', this.Buttons.length, arrow);
    if (page !== this.Pos.Page) return null;
    const handle = this.CalculateMoveRect(koef, koef);
    if (handle && isWithin(handle, own, down)) return found('handle', -1, handle);
    const button = this.getButton(own, down, koef, koef);
    if (button) return { frame: this, part: 'button', index: button.index, x: button.x, y: button.y };
    const name = this.parent.isForFingers ? null : this.CalculateNameRect(koef, koef);
    return name && isWithin(name, own, down) ? found('header', -1, name) : null;
  }

  isEqual(frame: CContentControlTrack): boolean {
    if (frame.base.Id !== this.base.Id || frame.type !== this.type) return false;
    const [rects, others] = [this.rects, frame.rects];
    if (rects && others)
      return (
        rects.length === others.length &&
        rects.every((rect, index) => {
          const { Page, X, Y, R, B } = others[index]!;
          return rect.Page === Page && isNear(rect.X, X) && isNear(rect.Y, Y) && isNear(rect.R, R) && isNear(rect.B, B);
        })
      );
    const [paths, otherPaths] = [this.paths, frame.paths];
    if (!paths || !otherPaths || paths.length !== otherPaths.length) return false;
    return paths.every(({ Page, Points }, index) => {
      const other = otherPaths[index]!;
      const isSame = (point: { X: number; Y: number }, at: number): boolean =>
        isNear(point.X, other.Points[at]!.X) && isNear(point.Y, other.Points[at]!.Y);
      return Page === other.Page && Points.length === other.Points.length && Points.every(isSame);
    });
  }
}
