import { ConstraintOperator as Op, ConstraintType as T } from '../../base/codes/binary/diagramBinary.ts';
import type { Constr } from '../model/layoutParts.ts';
import type { PresNode } from './PresNode.ts';

const margins: readonly number[] = [T.lMarg, T.tMarg, T.rMarg, T.bMarg];
const fontSizes: readonly number[] = [T.primFontSz, T.secFontSz];
const isSide = (type: number): boolean => type === T.w || type === T.h;
/** Values of the layout's own: named without a value, they stay as they are, where all others become 0. */
const isOwn = (type: number): boolean => type >= T.userA && type <= T.userZ;

/** Nodes that are to be equally high, whatever text makes one of them higher. */
export type EqualHeights = PresNode[][];

interface Referred {
  readonly value: number;
  readonly node: PresNode | null;
}

/** The value that a constraint refers to: that of the first node that has one. */
function referred(node: PresNode, constr: Constr, fontSize: number): Referred | null {
  const { refType, refFor, refForName, refPtType, val } = constr;
  if (!refType) return { value: val ?? 0, node: null };
  const nodes = node.addressed(refFor, refForName, refPtType);
  if (fontSizes.includes(refType))
    return { value: Math.min(fontSize, ...nodes.map(({ most }) => most.get(refType) ?? fontSize)), node: null };
  for (const one of nodes) {
    const value = one.getConstr(refType);
    if (value !== undefined && Number.isFinite(value)) return { value, node: one };
  }
  const absent = nodes.length ? undefined : node.absent.get(`${refForName} ${refType}`);
  return absent === undefined ? null : { value: absent, node: null };
}

function bounded(current: number | undefined, value: number, op: number | undefined): number {
  if (current === undefined || (op !== Op.gte && op !== Op.lte)) return value;
  return op === Op.gte ? Math.max(current, value) : Math.min(current, value);
}

/** Texts that are to have one size share a mark; others are never larger than some part of that of others. */
function applyFontSize(node: PresNode, constr: Constr): void {
  const { type, op = Op.none, refType, val, fact = 1 } = constr;
  const nodes = node.addressed(constr.for, constr.forName, constr.ptType);
  if (!refType) {
    for (const one of nodes) {
      if (val !== undefined) one.setConstr(type!, bounded(one.getConstr(type!), val, op));
      if (op === Op.equ || nodes.length > 1) one.fontGroups.set(type!, constr);
    }
    return;
  }
  const [source] = node.addressed(constr.refFor, constr.refForName, constr.refPtType);
  if (!source) return;
  const isSame = (op === Op.equ || op === Op.none) && fact === 1;
  const mark = source.fontGroups.get(refType) ?? constr;
  if (isSame) source.fontGroups.set(refType, mark);
  for (const one of nodes) {
    if (isSame) one.fontGroups.set(type!, mark);
    else if (op === Op.none && one === source) one.factors.set(type!, fact);
    else one.fontLimits.push({ node: source, fact });
  }
}

/** A node whose sides are in proportion takes the largest such box in its place. */
function limitByAspect(node: PresNode): void {
  const ratio = node.algorithm?.aspectRatio;
  if (!ratio) return;
  const [width, height] = [node.getConstr(T.w)!, node.getConstr(T.h)!];
  if (width > 0 && height > 0) node.narrow(Math.min(width, height * ratio), Math.min(height, width / ratio));
}

/** Applies the constraints of a node: to itself, to its children or to all below it. */
export function setConstraints(node: PresNode, fontSize: number, equal: EqualHeights): void {
  limitByAspect(node);
  for (const constr of node.constraints) {
    const { type, fact = 1, op, refType, val } = constr;
    if (!type) continue;
    if (fontSizes.includes(type)) {
      applyFontSize(node, constr);
      continue;
    }
    const targets = node.addressed(constr.for, constr.forName, constr.ptType);
    if (!refType && val === undefined) {
      // Without a value it says that all are alike, or that a value of the layout's own is used.
      if (type === T.h && op === Op.equ) equal.push(targets);
      if (type === T.connDist && op === Op.equ) for (const target of targets) target.isAsLong = true;
      if (op === Op.equ || isOwn(type)) continue;
    }
    // The length of a connector is known once the shapes have their places.
    if (refType === T.connDist) {
      for (const target of targets) target.factors.set(type, fact);
      continue;
    }
    // A margin that follows the size of the letters is known once that is.
    if (margins.includes(type) && fontSizes.includes(refType ?? 0)) {
      for (const target of targets) {
        target.factors.set(type, fact);
        target.ofLetters.add(type);
      }
      continue;
    }
    const found = referred(node, constr, fontSize);
    // The size that a node names for itself is for where nothing around it has one for it.
    const isUsual = !refType && targets[0] === node && (isSide(type) || isOwn(type)) && node.hasValue(type);
    if (!found || isUsual) continue;
    const source = found.node && { node: found.node, type: refType! };
    // Others may follow a node that these data have no use for.
    if (!targets.length && constr.forName) node.absent.set(`${constr.forName} ${type}`, found.value * fact);
    for (const target of targets) {
      // What follows the letters, which are found last, has no other bounds.
      if (fontSizes.includes(refType ?? 0)) target.ofLetters.add(type);
      else if ((op === Op.gte || op === Op.lte) && target.ofLetters.has(type)) continue;
      const current = op === Op.gte || op === Op.lte ? target.getConstr(type) : undefined;
      const factor = op === Op.equ && refType ? (target.factorRules.get(type) ?? fact) : fact;
      const value = bounded(current, found.value * factor, op);
      const isLimit = current !== undefined;
      if (value !== current) target.setConstr(type, value, source && { ...source, isLimit });
      if (!isLimit) continue;
      if (source?.node === target && isSide(type) && isSide(source.type))
        target.sideLimits.push({ type, other: source.type, fact: factor, isMost: op === Op.lte });
      target.limitSides();
    }
  }
}

export function setRules(node: PresNode): void {
  for (const { type = 0, val = Number.NaN, fact = Number.NaN, for: whom, forName, ptType } of node.rules) {
    if (Number.isNaN(val) && Number.isFinite(fact))
      for (const one of node.addressed(whom, forName, ptType)) one.factorRules.set(type, fact);
    if (!fontSizes.includes(type) || !Number.isFinite(val)) continue;
    for (const one of node.addressed(whom, forName, ptType))
      one.leastFontSize = Math.min(one.leastFontSize ?? Number.POSITIVE_INFINITY, val);
  }
}

/** Whether a node becomes higher when its text needs that, before the letters become smaller. */
export function growsWithText({ rules }: PresNode): boolean {
  const first = rules.find(({ type }) => type === T.h || type === T.primFontSz);
  return first?.type === T.h && first.val === Number.POSITIVE_INFINITY;
}

/** The size down to which letters shrink first, and by how much a node may become higher before they go on to. */
export function stretchOf({ rules }: PresNode): { readonly fontSize: number; readonly fact: number } | null {
  const [letters, height] = rules;
  if (letters?.type !== T.primFontSz || height?.type !== T.h || !letters.val) return null;
  const { fact = Number.NaN } = height;
  return fact > 1 ? { fontSize: letters.val, fact } : null;
}

/** Brings nodes that are to be equally high to the height of the highest. */
export function equalize(groups: EqualHeights): void {
  for (const group of groups) {
    const shapes = group.filter(({ shape }) => shape?.isDrawn);
    const heights = shapes.filter((node) => node.hasSize('h')).map((node) => node.getConstr(T.h)!);
    const highest = Math.max(...heights);
    if (heights.length)
      for (const node of shapes)
        if (!node.hasSize('h') || node.getConstr(T.h)! < highest - 0.001) node.setConstr(T.h, highest);
  }
}

/**
 * Widens and heightens children that are to be as large as others have become. Where one is to have the size of a row, it
 * spans all that stands there; others that people have made larger themselves change no more than that.
 */
export function followSizes(node: PresNode): void {
  for (const { type, op, refType, refFor, refForName, refPtType, fact = 1, ...constr } of node.constraints) {
    if ((op !== Op.gte && op !== Op.equ) || refType !== type || (type !== T.w && type !== T.h)) continue;
    const side = type === T.w ? 'width' : 'height';
    const followed = node.addressed(refFor, refForName, refPtType).filter(({ isRow }) => op === Op.gte || isRow);
    if (followed.length === 0) continue;
    const least = Math.max(...followed.map(({ frame }) => frame[side])) * fact;
    for (const { frame } of node.addressed(constr.for, constr.forName, constr.ptType))
      frame[side] = Math.max(frame[side], least);
  }
}
