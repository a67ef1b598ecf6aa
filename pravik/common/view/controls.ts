import { g_dKoef_mm_to_pix } from '../base/units.ts';

// The page elements of the editor view are placed by controls: each follows the edges of its parent as its anchor says.

export const g_anchor_left = 1;
export const g_anchor_top = 2;
export const g_anchor_right = 4;
export const g_anchor_bottom = 8;

/** Where a control stands in its parent: distances in millimetres where absolute, otherwise per cent of the parent. */
export class CBounds {
  L = 0;
  T = 0;
  R = 0;
  B = 0;
  isAbsL = false;
  isAbsT = false;
  isAbsR = false;
  isAbsB = false;
  /** A fixed size in millimetres; -1 for none. */
  AbsW = -1;
  AbsH = -1;

  SetParams(
    L: number,
    T: number,
    R: number,
    B: number,
    isAbsL: boolean,
    isAbsT: boolean,
    isAbsR: boolean,
    isAbsB: boolean,
    AbsW: number,
    AbsH: number,
  ): void {
    Object.assign(this, { L, T, R, B, isAbsL, isAbsT, isAbsR, isAbsB, AbsW, AbsH });
  }
}

/** The edges of a control in millimetres. */
export class CAbsolutePosition {
  L = 0;
  T = 0;
  R = 0;
  B = 0;
}

interface Placement {
  readonly near: number;
  readonly isAbsNear: boolean;
  readonly far: number;
  readonly isAbsFar: boolean;
  readonly size: number;
  readonly isNearAnchor: boolean;
  readonly isFarAnchor: boolean;
}

/** The two edges of a control along one axis of its parent. */
function edges(from: number, to: number, place: Placement): [number, number] {
  const length = to - from;
  const near = from + (place.isAbsNear ? place.near : (place.near * length) / 100);
  // A far edge given in per cent is measured from the near edge of the parent, as it reads: from 0 to 100.
  const far = place.isAbsFar ? to - place.far : from + (place.far * length) / 100;
  if (place.size < 0) return [near, Math.max(near, far)];
  if (place.isFarAnchor && !place.isNearAnchor) return [far - place.size, far];
  return [near, near + place.size];
}

/** One page element of the view. */
export class CControl {
  Bounds = new CBounds();
  Anchor = g_anchor_left | g_anchor_top;
  Name: string | null = null;
  Parent: CControlContainer | null = null;
  HtmlElement: HTMLElement | null = null;
  AbsolutePosition = new CAbsolutePosition();

  /** Works out where the control stands, and places its element in that of the parent. */
  Resize(parentWidth: number, parentHeight: number): void {
    this.place({ L: 0, T: 0, R: parentWidth, B: parentHeight });
  }

  /** The same within the edges of the parent. */
  place(parent: CAbsolutePosition): void {
    const { Bounds: bounds, Anchor: anchor, AbsolutePosition: position } = this;
    [position.L, position.R] = edges(parent.L, parent.R, {
      near: bounds.L,
      isAbsNear: bounds.isAbsL,
      far: bounds.R,
      isAbsFar: bounds.isAbsR,
      size: bounds.AbsW,
      isNearAnchor: (anchor & g_anchor_left) !== 0,
      isFarAnchor: (anchor & g_anchor_right) !== 0,
    });
    [position.T, position.B] = edges(parent.T, parent.B, {
      near: bounds.T,
      isAbsNear: bounds.isAbsT,
      far: bounds.B,
      isAbsFar: bounds.isAbsB,
      size: bounds.AbsH,
      isNearAnchor: (anchor & g_anchor_top) !== 0,
      isFarAnchor: (anchor & g_anchor_bottom) !== 0,
    });
    const { HtmlElement: element } = this;
    if (!element) return;
    // Edges are rounded, not sizes: neighbours then meet without a gap.
    const left = Math.round((position.L - parent.L) * g_dKoef_mm_to_pix);
    const top = Math.round((position.T - parent.T) * g_dKoef_mm_to_pix);
    element.style.left = `${left}px`;
    element.style.top = `${top}px`;
    element.style.width = `${Math.round((position.R - parent.L) * g_dKoef_mm_to_pix) - left}px`;
    element.style.height = `${Math.round((position.B - parent.T) * g_dKoef_mm_to_pix) - top}px`;
  }
}

/** A page element that holds others. */
export class CControlContainer extends CControl {
  readonly Controls: CControl[] = [];

  AddControl(control: CControl): void {
    control.Parent = this;
    this.Controls.push(control);
  }

  override place(parent: CAbsolutePosition): void {
    super.place(parent);
    for (const control of this.Controls) control.place(this.AbsolutePosition);
  }
}

function named<Control extends CControl>(control: Control, name: string): Control {
  control.Name = name;
  control.HtmlElement = document.getElementById(name);
  return control;
}

export const CreateControlContainer = (name: string): CControlContainer => named(new CControlContainer(), name);
export const CreateControl = (name: string): CControl => named(new CControl(), name);
