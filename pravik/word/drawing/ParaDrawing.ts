import { para_Drawing } from '../../common/base/codes/paraItems.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CRunElementBase } from '../run/elements/CRunElementBase.ts';
import type { ParaRun } from '../run/ParaRun.ts';

export const drawing_Inline = 0x01;
export const drawing_Anchor = 0x02;

/** What a drawing in text needs of the object that it shows. */
export interface DrawnObject {
  draw(graphics: CGraphicsBase): void;
  updatePosition?(x: number, y: number): void;
  createDuplicate?(): DrawnObject;
}

/** Where its line and its paragraph are when a drawing gets its place. */
export interface DrawingPlace {
  X: number;
  Y: number;
  Y0: number;
  LastW: number;
  Line: number;
  Page: number;
}

/** A shape, a picture, a chart or the like in text: it stands in a line as a character does, or floats on the page. */
export class ParaDrawing extends CRunElementBase {
  Extent: { W: number; H: number };
  GraphicObj: DrawnObject | null;
  Parent: Paragraph | null;
  private run: ParaRun | null = null;
  DrawingType = drawing_Inline;
  X = 0;
  Y = 0;
  PageNum = 0;
  Width = 0;
  Height = 0;
  WidthVisible = 0;

  constructor(width = 0, height = 0, object: DrawnObject | null = null, parent: Paragraph | null = null) {
    super();
    this.Extent = { W: width, H: height };
    this.GraphicObj = object;
    this.Parent = parent;
  }

  get Type(): number {
    return para_Drawing;
  }

  override IsDrawing(): boolean {
    return true;
  }

  override IsInline(): boolean {
    return this.DrawingType === drawing_Inline;
  }

  Use_TextWrap(): boolean {
    return !this.IsInline();
  }

  IsMoveWithTextHorizontally(): boolean {
    return true;
  }

  IsMoveWithTextVertically(): boolean {
    return true;
  }

  Set_Parent(paragraph: Paragraph | null): void {
    this.Parent = paragraph;
  }

  override SetParent(run: ParaRun | null): void {
    this.run = run;
  }

  override GetRun(): ParaRun | null {
    return this.run;
  }

  override Measure(): void {
    this.Width = this.Extent.W;
    this.Height = this.Extent.H;
    this.WidthVisible = this.Width;
  }

  override GetWidth(): number {
    return this.Width;
  }

  override GetWidthVisible(): number {
    return this.WidthVisible;
  }

  override GetInlineWidth(): number {
    return this.IsInline() ? this.Width : 0;
  }

  /** Gives the drawing its place; true when it has moved. */
  Update_Position(paragraph: Paragraph, { X, Y, Page }: DrawingPlace): boolean {
    const y = Y - this.Height;
    const page = paragraph.GetAbsolutePage(Page);
    const isMoved = this.X !== X || this.Y !== y || this.PageNum !== page;
    this.X = X;
    this.Y = y;
    this.PageNum = page;
    this.GraphicObj?.updatePosition?.(X, y);
    return isMoved;
  }

  Shift(dx: number, dy: number): void {
    this.X += dx;
    this.Y += dy;
    this.GraphicObj?.updatePosition?.(this.X, this.Y);
  }

  override Draw(_x: number, _y: number, graphics: CGraphicsBase): void {
    if (!this.IsInline() || !this.GraphicObj) return;
    graphics.SaveGrState();
    this.GraphicObj.draw(graphics);
    graphics.RestoreGrState();
  }

  override Copy(): ParaDrawing {
    const copy = new ParaDrawing(this.Extent.W, this.Extent.H, this.GraphicObj?.createDuplicate?.() ?? null);
    copy.DrawingType = this.DrawingType;
    return copy;
  }
}
