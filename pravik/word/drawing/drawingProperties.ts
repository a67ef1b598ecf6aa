import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { fApproxEqual, isRealNumber } from '../../common/format/base/comparison.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { RelativeSize } from '../../common/shapes/objects/objectFrame.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import {
  CChangesParaDrawingDistance,
  CChangesParaDrawingGraphicObject,
  CChangesParaDrawingPositionH,
  CChangesParaDrawingPositionV,
  drawingChanges,
  type PositionRule,
} from './drawingChanges.ts';
import type { CarriedEquation, ParaDrawing } from './ParaDrawing.ts';

/** The fields that have a change of their own. */
interface Values {
  DrawingType: number;
  wrappingType: number;
  behindDoc: boolean;
  AllowOverlap: boolean;
  RelativeHeight: number;
  SizeRelH: RelativeSize | null;
  SizeRelV: RelativeSize | null;
  Extent: { W: number; H: number };
  EffectExtent: { L: number; T: number; R: number; B: number };
  ParaMath: CarriedEquation | null;
  Form: boolean;
  LayoutInCell: boolean;
}
type AnyChange = new (drawing: ParaDrawing, before: unknown, after: unknown) => CChangesBase;

/** A rule as it is stored: nothing in per cent is nothing. */
function ruleOf(RelativeFrom: number, Align: boolean, Value: number, Percent: boolean): PositionRule {
  if (Percent && isRealNumber(Value) && fApproxEqual(Value, 0))
    return { RelativeFrom, Align, Value: 0, Percent: false };
  return { RelativeFrom, Align, Value, Percent };
}

/** The setters: each records its change first. */
export const drawingProperties = methodsOf<ParaDrawing>()({
  /** Records the change of a field and makes it. */
  change<Name extends keyof Values>(name: Name, value: Values[Name]): void {
    if (History.CanAddChanges())
      History.Add(new (drawingChanges[name] as unknown as AnyChange)(this, this[name], value));
    Object.assign(this, { [name]: value });
  },

  Set_DrawingType(type: number): void {
    this.change('DrawingType', type);
    // A word is one around what floats, and two beside what stands in the line.
    this.Get_ParentParagraph()?.OnContentChange();
  },

  Set_WrappingType(type: number): void {
    this.change('wrappingType', type);
    this.updateWrap();
  },

  Set_BehindDoc(isBehind: boolean): void {
    this.change('behindDoc', isBehind);
  },

  Set_AllowOverlap(isAllowed: boolean): void {
    this.change('AllowOverlap', isAllowed);
  },

  Set_RelativeHeight(height: number): void {
    this.change('RelativeHeight', height);
  },

  /** Lays it above all others of the document. What has just come into a text was not laid out there yet. */
  bringToTop(): void {
    this.takeDocument(this.Get_ParentParagraph()?.LogicDocument);
    const others = this.graphicObjects?.drawings?.values() ?? [];
    this.Set_RelativeHeight(Math.max(0, ...Array.from(others, ({ RelativeHeight }) => RelativeHeight)) + 1);
  },

  SetSizeRelH(size: RelativeSize | null): void {
    this.change('SizeRelH', size);
    this.GraphicObj?.handleUpdateExtents();
  },

  SetSizeRelV(size: RelativeSize | null): void {
    this.change('SizeRelV', size);
    this.GraphicObj?.handleUpdateExtents();
  },

  setExtent(W: number, H: number): void {
    this.change('Extent', { W, H });
  },

  setEffectExtent(L: number, T: number, R: number, B: number): void {
    this.change('EffectExtent', { L, T, R, B });
  },

  Set_ParaMath(equation: CarriedEquation | null): void {
    this.change('ParaMath', equation);
  },

  SetForm(isForm: boolean): void {
    this.change('Form', isForm);
  },

  Set_LayoutInCell(isInCell: boolean): void {
    this.change('LayoutInCell', isInCell);
  },

  /** The paragraph takes the drawing. Layout tells it again and again, and that is no change. */
  Set_Parent(paragraph: Paragraph | null): void {
    if (this.Parent === paragraph) return;
    this.Parent = paragraph;
    this.DocumentContent ??= this.GetDocumentContent();
    this.takeDocument();
  },

  /** What is no number keeps its distance. */
  Set_Distance(L?: number | null, T?: number | null, R?: number | null, B?: number | null): void {
    const now = this.Get_Distance();
    const pick = (value: number | null | undefined, current: number): number => (isRealNumber(value) ? value : current);
    const next = { L: pick(L, now.L), T: pick(T, now.T), R: pick(R, now.R), B: pick(B, now.B) };
    const sidesOf = ({ L: Left, T: Top, R: Right, B: Bottom }: typeof next) => ({ Left, Top, Right, Bottom });
    if (History.CanAddChanges())
      History.Add(new CChangesParaDrawingDistance(this, sidesOf(this.Distance), sidesOf(next)));
    this.Distance = next;
    this.updateWrap();
  },

  Set_PositionH(relativeFrom: number, isAlign: boolean, value: number, isPercent = false): void {
    const { RelativeFrom, Align, Value, Percent } = this.PositionH;
    const rule = ruleOf(relativeFrom, isAlign, value, isPercent);
    if (History.CanAddChanges())
      History.Add(new CChangesParaDrawingPositionH(this, { RelativeFrom, Align, Value, Percent }, rule));
    Object.assign(this.PositionH, rule);
  },

  Set_PositionV(relativeFrom: number, isAlign: boolean, value: number, isPercent = false): void {
    const { RelativeFrom, Align, Value, Percent } = this.PositionV;
    const rule = ruleOf(relativeFrom, isAlign, value, isPercent);
    if (History.CanAddChanges())
      History.Add(new CChangesParaDrawingPositionV(this, { RelativeFrom, Align, Value, Percent }, rule));
    Object.assign(this.PositionV, rule);
  },

  Set_GraphicObject(object: CGraphicObjectBase | null): void {
    if (History.CanAddChanges()) History.Add(new CChangesParaDrawingGraphicObject(this, this.GraphicObj, object));
    object?.handleUpdateExtents();
    this.GraphicObj = object;
  },

  /** What text flows around has changed. */
  updateWrap(): void {
    this.GraphicObj?.recalcWrapPolygon();
    this.GraphicObj?.addToRecalculate();
  },

  /** Takes over how another drawing stands in the text. */
  SetDrawingPrFromDrawing(other: ParaDrawing): void {
    this.takePlacement(other);
    this.Set_BehindDoc(other.behindDoc);
    this.Set_RelativeHeight(other.RelativeHeight);
    this.docPr.setFromOther(other.docPr);
  },

  takePlacement(other: ParaDrawing): void {
    const { PositionH, PositionV, Distance } = other;
    this.Set_DrawingType(other.DrawingType);
    this.Set_PositionH(PositionH.RelativeFrom, PositionH.Align, PositionH.Value, PositionH.Percent);
    this.Set_PositionV(PositionV.RelativeFrom, PositionV.Align, PositionV.Value, PositionV.Percent);
    this.Set_Distance(Distance.L, Distance.T, Distance.R, Distance.B);
    this.Set_AllowOverlap(other.AllowOverlap);
    this.Set_WrappingType(other.wrappingType);
  },

  /** Brings the size in the text into line with the frame of the object. */
  CheckWH(): void {
    const object = this.GraphicObj;
    if (!object) return;
    ExecuteNoHistory(object.recalculate, object, [], true);
    const xfrm = object.spPr?.xfrm;
    const W = xfrm?.extX ?? object.extX;
    const H = xfrm?.extY ?? object.extY;
    if (!fApproxEqual(W, this.Extent.W, 0.01) || !fApproxEqual(H, this.Extent.H, 0.01)) {
      this.setExtent(W, H);
      const form = this.IsForm() ? (this.GetInnerForm() as CInlineLevelSdt | null) : null;
      form?.OnChangeFixedFormTrack(W, H);
    }
    this.Check_WrapPolygon();
  },
});
