import { c_oKweFill } from '../../base/codes/drawing.ts';
import { phType_body, TYPE_KIND } from '../../base/codes/placeholders.ts';
import { methodsOf } from '../../base/methods.ts';
import { isRealBool, isRealNumber } from '../../format/base/comparison.ts';
import type { ColorContext } from '../../format/colors/colorKinds.ts';
import { CBlipFill } from '../../format/fills/CBlipFill.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateNoFillUniFill } from '../../format/fills/createFill.ts';
import { CGradFill, GradLin } from '../../format/fills/fillKinds.ts';
import { CLn } from '../../format/lines/CLn.ts';
import type { CShapeStyle } from '../../format/shape/CShapeStyle.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import { fUpdateLocksValue, LOCKS_MASKS } from '../../format/shape/locks.ts';
import { global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { Geometry } from '../geometry/Geometry.ts';
import type { Box } from '../painter/gradients.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import type { ParentObjects } from './types.ts';

const black = { R: 0, G: 0, B: 0, A: 255 };
const nothing: ParentObjects = { theme: null, slide: null, layout: null, master: null };

/** What only some kinds of drawings have. */
interface Styled {
  readonly style?: CShapeStyle | null;
  readonly useBgFill?: boolean | null;
}

function firstOf<Value>(
  holders: readonly (CGraphicObjectBase | null)[],
  get: (spPr: CSpPr) => Value | null | undefined,
): Value | null {
  for (const holder of holders) {
    const value = holder?.spPr ? get(holder.spPr) : null;
    if (value !== null && value !== undefined) return value;
  }
  return null;
}

/**
 * Line, fill and outline come from several places: the theme, by the style of the drawing; above it what the drawing has
 * itself; and where it has nothing, its group, or the placeholders that it stands for.
 */
export const objectFormatting = methodsOf<CGraphicObjectBase>()({
  getParentObjects(): ParentObjects {
    let top: CGraphicObjectBase = this;
    while (top.group) top = top.group;
    return top.parent?.getParentObjects?.() ?? nothing;
  },

  /** What colours are computed with. */
  getColorContext(): ColorContext {
    const { theme, slide, layout, master, colorMap } = this.getParentObjects();
    return [theme, slide, layout, master, black, colorMap];
  },

  // Placeholders

  isPlaceholder(): boolean {
    return Boolean(this.getUniNvProps()?.nvPr?.ph);
  },

  getPlaceholderType(): number | null {
    return this.getUniNvProps()?.nvPr?.ph?.type ?? null;
  },

  getPlaceholderIndex(): string | null {
    return this.getUniNvProps()?.nvPr?.ph?.idx ?? null;
  },

  /** What is a placeholder no longer can be grouped: only those have to lie on the slide itself. */
  removePlaceholder(): void {
    if (!this.isPlaceholder()) return;
    this.getUniNvProps()!.nvPr!.setPh(null);
    if (this.isLocked('noGrp')) this.setLocks(fUpdateLocksValue(this.locks ?? 0, LOCKS_MASKS.noGrp, false));
  },

  /** Whether the text of the slide stands in one placeholder. */
  getIsSingleBody(): boolean {
    const { cSld } = (this.parent ?? {}) as { cSld?: { readonly spTree: readonly CGraphicObjectBase[] } };
    const bodies = cSld?.spTree.filter((one) => one.isPlaceholder() && one.getPlaceholderType() === phType_body);
    return bodies?.length === 1;
  },

  /** The placeholders that the drawing takes from what it does not set itself, the nearest first; null for a missing one. */
  getHierarchy(isSingleBody?: boolean, info?: object): (CGraphicObjectBase | null)[] {
    const { parent } = this;
    if (!parent || !this.isPlaceholder()) return [];
    const type = this.getPlaceholderType();
    const index = this.getPlaceholderIndex();
    const isSingle = isRealBool(isSingleBody) ? isSingleBody : this.getIsSingleBody();
    switch (parent.kind) {
      case TYPE_KIND.SLIDE: {
        const { Layout } = parent;
        if (!Layout) return [];
        const own = Layout.getMatchingShape(type, index, isSingle, info);
        return Layout.Master ? [own, Layout.Master.getMatchingShape(type, index, true)] : [own];
      }
      case TYPE_KIND.LAYOUT:
      case TYPE_KIND.NOTES:
        return parent.Master ? [parent.Master.getMatchingShape(type, index, true)] : [];
      default:
        return [];
    }
  },

  /** The first of the placeholders whose shape properties have something. */
  inherited<Value>(get: (spPr: CSpPr) => Value | null | undefined): Value | null {
    return firstOf(this.getHierarchy(), get);
  },

  /** The same for what a style says too: that of a drawing comes before the placeholders behind it. */
  inheritedLook<Value>(get: (spPr: CSpPr) => Value | null | undefined): Value | null {
    const chain = [this, ...this.getHierarchy()] as (Styled | null)[];
    const styled = chain.findIndex((holder) => holder?.style);
    if (styled < 0) return this.inherited(get);
    return firstOf(chain.slice(1, styled + 1) as (CGraphicObjectBase | null)[], get);
  },

  inheritedGeometry(): Geometry | null {
    const geometry = this.inherited((spPr) => spPr.geometry);
    if (!geometry) return null;
    const copy = ExecuteNoHistory(geometry.createDuplicate, geometry, []);
    copy.parent = this;
    return copy;
  },

  // Compiled formatting

  getCompiledStyle(): CShapeStyle | null {
    const own = (this as Styled).style;
    if (own) return own;
    return (
      (this.getHierarchy().find((holder) => (holder as Styled | null)?.style) as Styled | undefined)?.style ?? null
    );
  },

  /** The fill without the style; a group's fill for what asks for that. */
  getCompiledFill(): CUniFill | null {
    const own = this.spPr?.Fill;
    if (own?.fill && own.type !== c_oKweFill.FILL_TYPE_GRP) return own.createDuplicate();
    const fromGroup = this.group?.getCompiledFill();
    if (fromGroup?.fill) return fromGroup.createDuplicate();
    return own?.fill
      ? null
      : (this.inheritedLook((spPr) => (spPr.Fill?.fill ? spPr.Fill : null))?.createDuplicate() ?? null);
  },

  /**
   * The frame over which the fill of a group spreads, as this member sees it: together they show one picture. Null for a
   * fill of its own, and for a member that is turned or mirrored, which shows the whole fill.
   */
  getFillBox(): Box | null {
    const takesGroup = ({ spPr }: CGraphicObjectBase): boolean =>
      !spPr?.Fill?.fill || spPr.Fill.type === c_oKweFill.FILL_TYPE_GRP;
    if (!takesGroup(this) || !this.group?.getCompiledFill()?.fill) return null;
    let holder: CGraphicObjectBase | null = this.group;
    while (holder && takesGroup(holder)) holder = holder.group;
    const intoHolder = holder && global_MatrixTransformer.Invert(holder.localTransform);
    if (!holder || !intoHolder) return null;
    const place = this.localTransform.CreateDublicate();
    global_MatrixTransformer.MultiplyAppend(place, intoHolder);
    return place.IsIdentity2() ? { x: -place.tx, y: -place.ty, w: holder.extX, h: holder.extY } : null;
  },

  getCompiledTransparent(): number | null {
    const own = this.spPr?.Fill;
    // A fill of its own is opaque unless it says otherwise itself.
    const hasOwnFill = own?.fill && own.type !== c_oKweFill.FILL_TYPE_GRP;
    if (hasOwnFill || isRealNumber(own?.transparent)) return own?.transparent ?? null;
    return this.group?.getCompiledTransparent() ?? this.inheritedLook((spPr) => spPr.Fill?.transparent);
  },

  /** The line without the style. */
  getCompiledLine(): CLn | null {
    const { recalcInfo } = this;
    if (recalcInfo.recalculateLine) {
      recalcInfo.recalculateLine = false;
      const fromGroup = this.spPr?.ln ? null : this.group?.getCompiledLine();
      const line = this.spPr?.ln ?? (fromGroup?.Fill ? fromGroup : this.inheritedLook((spPr) => spPr.ln));
      this.compiledLine = line?.createDuplicate() ?? null;
    }
    return this.compiledLine;
  },

  recalculateBrush(): void {
    const context = this.getColorContext();
    const background = (this as Styled).useBgFill ? this.parent?.backgroundFill : null;
    if (background) {
      this.brush = background.createDuplicate();
      this.brush.calculate(...context);
      return;
    }
    const reference = this.getCompiledStyle()?.fillRef;
    const theme = context[0];
    const isStyled = Boolean(theme && reference);
    const brush = isStyled ? theme!.getFillStyle(reference!.idx ?? 0, reference!.Color) : CreateNoFillUniFill();
    const { fill: styleFill, transparent: styleOpacity } = brush.createDuplicate();
    const own = this.getCompiledFill();
    brush.merge(own);
    brush.transparent = this.getCompiledTransparent() ?? (own?.fill ? undefined : styleOpacity);
    brush.calculate(...context);
    if (brush.fill instanceof CGradFill && !brush.fill.lin && !brush.fill.path) {
      const styled = styleFill instanceof CGradFill ? styleFill.lin?.createDuplicate() : undefined;
      brush.fill.lin = styled ?? Object.assign(new GradLin(), { scale: false, angle: 0 });
    }
    this.brush = brush;
  },

  recalculatePen(): void {
    const context = this.getColorContext();
    const reference = this.getCompiledStyle()?.lnRef;
    let pen = reference ? (context[0]?.getLnStyle(reference.idx ?? 0, reference.Color) ?? null) : null;
    const line = this.getCompiledLine();
    if (line) {
      pen ??= new CLn();
      pen.merge(line);
    }
    pen?.calculate(...context);
    this.pen = pen;
  },

  /** Fill, line, frame and outline, as far as they need it. */
  recalculateLook(): void {
    const { recalcInfo } = this;
    if (recalcInfo.recalculateBrush) this.recalculateBrush();
    if (recalcInfo.recalculatePen) this.recalculatePen();
    if (recalcInfo.recalculateTransform) this.recalculateTransform();
    if (recalcInfo.recalculateGeometry) this.recalculateGeometry();
    for (const flag of ['Brush', 'Fill', 'Pen', 'Transform', 'Geometry'] as const)
      recalcInfo[`recalculate${flag}`] = false;
  },

  /** The picture that the drawing shows or is filled with. */
  getBlipFill(): CBlipFill | null {
    return this.brush?.fill instanceof CBlipFill ? this.brush.fill : null;
  },
});
