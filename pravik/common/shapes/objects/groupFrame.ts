import { c_oKweFill } from '../../base/codes/drawing.ts';
import { methodsOf } from '../../base/methods.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CXfrm } from '../../format/shape/CXfrm.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import { boxOfTurned, checkNormalRotate, normalizeRotate } from '../../format/shape/rotation.ts';
import type { PathTracer } from '../geometry/painter.ts';
import { CGraphicBounds } from './CGraphicBounds.ts';
import { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import type { CGroupShape } from './CGroupShape.ts';

/** The frame of a group, and the space in which its members lie. */
export const groupFrame = methodsOf<CGroupShape>()({
  getResultScaleCoefficients(isWithoutText = false): { cx: number; cy: number } {
    const { recalcInfo } = this;
    if (recalcInfo.recalculateScaleCoefficients) {
      const result = this.ownScaleCoefficients();
      const outer = this.group?.getResultScaleCoefficients(true);
      this.scaleCoefficients = outer ? { cx: result.cx * outer.cx, cy: result.cy * outer.cy } : result;
      recalcInfo.recalculateScaleCoefficients = false;
    }
    const { cx, cy } = this.scaleCoefficients;
    const scale = isWithoutText ? 1 : (getParaDrawing(this)?.GetScaleCoefficient() ?? 1);
    return { cx: cx * scale, cy: cy * scale };
  },

  ownScaleCoefficients(): { cx: number; cy: number } {
    const xfrm = this.spPr?.xfrm;
    if (!xfrm?.isNotNullForGroup()) return { cx: 1, cy: 1 };
    let [w, h] = [xfrm.extX!, xfrm.extY!];
    const metrics = this.group ? null : this.drawingBase?.getGraphicObjectMetrics?.();
    if (metrics) {
      const rotation = isRealNumber(xfrm.rot) ? normalizeRotate(xfrm.rot) : 0;
      [w, h] = checkNormalRotate(rotation) ? [metrics.extX, metrics.extY] : [metrics.extY, metrics.extX];
    }
    return { cx: xfrm.chExtX! > 0 ? w / xfrm.chExtX! : 1, cy: xfrm.chExtY! > 0 ? h / xfrm.chExtY! : 1 };
  },

  recalcTransform(): void {
    CGraphicObjectBase.prototype.recalcTransform.call(this);
    for (const member of this.spTree) member.recalcTransform();
  },

  settleTransform(): void {
    if (this.recalcInfo.recalculateTransform) this.recalculateTransform();
    this.recalcInfo.recalculateTransform = false;
  },

  /** In a frame of another size, the members are as much larger. */
  handleUpdateExtents(): void {
    CGraphicObjectBase.prototype.handleUpdateExtents.call(this);
    for (const member of this.spTree) member.handleUpdateExtents();
  },

  putOnPage(): void {
    CGraphicObjectBase.prototype.putOnPage.call(this);
    for (const member of this.spTree) member.updatePosition3(this.pageIndex, this.posX ?? 0, this.posY ?? 0);
  },

  recalculateArrGraphicObjects(): void {
    this.arrGraphicObjects = this.spTree.flatMap((member) =>
      'getArrGraphicObjects' in member ? (member as CGroupShape).getArrGraphicObjects() : [member],
    );
    this.recalcInfo.recalculateArrGraphicObjects = false;
  },

  recalculateBounds(): void {
    const [first, ...others] = this.spTree;
    const bounds = first ? first.bounds.copy() : new CGraphicBounds();
    for (const member of others) bounds.checkByOther(member.bounds);
    this.bounds = bounds;
  },

  check_bounds(tracer: PathTracer): void {
    this.traceFrame(tracer);
  },

  changeSize(kw: number, kh: number): void {
    const xfrm = this.spPr?.xfrm;
    if (xfrm?.isNotNullForGroup()) {
      for (const name of ['offX', 'extX', 'chExtX', 'chOffX'] as const) setOf(xfrm, name, xfrm[name]! * kw);
      for (const name of ['offY', 'extY', 'chExtY', 'chOffY'] as const) setOf(xfrm, name, xfrm[name]! * kh);
    }
    for (const member of this.spTree) {
      const frame = member.spPr?.xfrm;
      if (!frame?.isNotNull() || checkNormalRotate(frame.rot ?? 0)) {
        member.changeSize(kw, kh);
        continue;
      }
      // A member on its side becomes higher where its group becomes wider.
      const [x, y] = [(frame.offX! + frame.extX! / 2) * kw, (frame.offY! + frame.extY! / 2) * kh];
      member.changeSize(kh, kw);
      frame.setOffX(x - frame.extX! / 2);
      frame.setOffY(y - frame.extY! / 2);
    }
  },

  /** Lets the members grow with their texts; true when one has. */
  CheckGroupSizes(): boolean {
    let isChanged = false;
    for (const member of this.spTree) {
      const shape = member as { checkExtentsByDocContent?(isForce?: boolean, isWithGroups?: boolean): boolean };
      if (shape.checkExtentsByDocContent?.(undefined, false)) isChanged = true;
    }
    if (!isChanged) return false;
    if (!this.group) this.updateCoordinatesAfterInternalResize();
    getParaDrawing(this)?.CheckWH();
    return true;
  },

  /** Gives a group that says nothing of its frame that of its members, which have theirs. */
  checkXfrm(): void {
    if (!this.spPr || this.spPr.xfrm || !this.spTree.length) return;
    const xfrm = new CXfrm();
    const { l, t, w, h } = boxAround(this.spTree);
    const frame = { offX: l, offY: t, extX: w, extY: h, chOffX: l, chOffY: t, chExtX: w, chExtY: h };
    for (const [name, value] of Object.entries(frame)) setOf(xfrm, name as FrameField, value);
    // All at once: each change goes through all that lies in the group.
    this.spPr.setXfrm(xfrm);
  },

  /** The frame of the group becomes the box around its members, which stay where they are on the page. */
  updateCoordinatesAfterInternalResize(): void {
    if (this.settleMembers()) return;
    const xfrm = this.spPr?.xfrm;
    if (!xfrm?.isNotNullForGroup() || !this.spTree.length) return;
    for (const member of this.spTree) {
      if (member.isGroup() && member.spPr?.xfrm?.isNotNullForGroup())
        (member as CGroupShape).updateCoordinatesAfterInternalResize();
    }
    const { cx, cy } = this.ownScaleCoefficients();
    // It turns in what is seen, where an outer group may have stretched it. One without a width or height counts as unstretched.
    const outer = this.group?.getResultScaleCoefficients(true);
    const [outerX, outerY] = [outer?.cx || 1, outer?.cy || 1];
    const { l, t, w, h } = boxAround(this.spTree, cx * outerX || 1, cy * outerY || 1);
    const { chOffX, chOffY, offX, offY, extX, extY } = xfrm;
    // A turned group is turned around its middle, which moves with the box.
    const [newW, newH] = [w * cx, h * cy];
    const dx = (l - chOffX!) * cx + (newW - extX!) / 2;
    const dy = (t - chOffY!) * cy + (newH - extY!) / 2;
    const [sin, cos] = [Math.sin(xfrm.rot ?? 0), Math.cos(xfrm.rot ?? 0)];
    const [fx, fy] = [(xfrm.flipH ? -dx : dx) * outerX, (xfrm.flipV ? -dy : dy) * outerY];
    const middleX = offX! + extX! / 2 + (fx * cos - fy * sin) / outerX;
    const middleY = offY! + extY! / 2 + (fx * sin + fy * cos) / outerY;
    xfrm.setOffX(middleX - newW / 2);
    xfrm.setOffY(middleY - newH / 2);
    xfrm.setExtX(newW);
    xfrm.setExtY(newH);
    xfrm.setChOffX(l);
    xfrm.setChOffY(t);
    xfrm.setChExtX(w);
    xfrm.setChExtY(h);
  },

  /** Where the members begin. */
  getBoundsPos(): { x: number; y: number } {
    return { x: Math.min(...this.spTree.map(({ x }) => x)), y: Math.min(...this.spTree.map(({ y }) => y)) };
  },

  getSnapArrays(snapX: number[], snapY: number[]): void {
    const { tx, ty } = this.transform;
    snapX.push(tx, tx + this.extX / 2, tx + this.extX);
    snapY.push(ty, ty + this.extY / 2, ty + this.extY);
    for (const leaf of this.getArrGraphicObjects()) {
      (leaf as { getSnapArrays?(snapX: number[], snapY: number[]): void }).getSnapArrays?.(snapX, snapY);
    }
  },

  /** The fill for members that ask for that of the group. */
  getCompiledFill(): CUniFill | null {
    const own = this.spPr?.Fill;
    const outer = (): CUniFill | null => {
      const fill = this.group?.getCompiledFill();
      return fill?.fill ? fill.createDuplicate() : null;
    };
    if (own?.fill) this.compiledFill = own.type === c_oKweFill.FILL_TYPE_GRP ? outer() : own.createDuplicate();
    else {
      const inherited = this.inherited((spPr) => (spPr.Fill?.fill ? spPr.Fill : null));
      this.compiledFill = outer() ?? inherited?.createDuplicate() ?? null;
    }
    return this.compiledFill;
  },
});

type FrameField = 'offX' | 'offY' | 'extX' | 'extY' | 'chOffX' | 'chOffY' | 'chExtX' | 'chExtY';
function setOf(xfrm: CXfrm, name: FrameField, value: number): void {
  xfrm[`set${name[0]!.toUpperCase()}${name.slice(1)}` as `set${Capitalize<FrameField>}`](value);
}

/** The box of a member in the space of its group, as the turned member takes it where it is seen in its stretched frame. */
function boxOfFrame({ spPr }: CGraphicObjectBase, cx: number, cy: number): ReturnType<typeof boxOfTurned> {
  const { offX, offY, extX, extY, rot } = spPr?.xfrm ?? {};
  const { left, top, right, bottom } = boxOfTurned(
    (offX ?? 0) * cx,
    (offY ?? 0) * cy,
    (extX ?? 0) * cx,
    (extY ?? 0) * cy,
    rot ?? 0,
  );
  return { left: left / cx, top: top / cy, right: right / cx, bottom: bottom / cy };
}

function boxAround(members: readonly CGraphicObjectBase[], cx = 1, cy = 1): Record<'l' | 't' | 'w' | 'h', number> {
  const boxes = members.map((member) => boxOfFrame(member, cx, cy));
  const l = Math.min(...boxes.map((box) => box.left));
  const t = Math.min(...boxes.map((box) => box.top));
  const w = Math.max(...boxes.map((box) => box.right)) - l;
  const h = Math.max(...boxes.map((box) => box.bottom)) - t;
  return { l, t, w, h };
}
