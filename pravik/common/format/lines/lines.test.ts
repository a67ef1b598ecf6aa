/*
 * Checks how CLn looks up dash patterns, merges one line over another, and copies and compares
 * lines. The cases pin down where identity of a record matters and where equal contents are
 * enough, with the join as the main example.
 */
import { expect, test } from 'vitest';
import { LineJoinType } from '../../base/codes/drawing.ts';
import { CUniFill } from '../fills/CUniFill.ts';
import { CreateSolidFillRGB } from '../fills/createFill.ts';
import { CLn, CreateNoFillLine } from './CLn.ts';
import { EndArrow, LineJoin } from './lineParts.ts';

function line(fields: Partial<CLn> = {}): CLn {
  return Object.assign(new CLn(), fields);
}

test('dash patterns have codes and names', () => {
  const ln = new CLn();
  // The lookup is case-sensitive: "Dash" is not the key "dash", so it gets 6, the code of a solid
  // line.
  expect(['sysDot', 'Dash', '', 'vsdxHalfHalfDash'].map((name) => ln.GetDashCode(name))).toEqual([10, 6, 6, 34]);
  expect([0, 34, 35].map((code) => ln.GetDashByCode(code))).toEqual(['dash', 'vsdxHalfHalfDash', undefined]);
});

test('merging lays only what is given over a line', () => {
  const target = line({ Fill: CreateSolidFillRGB(1, 2, 3), w: 12_700, cap: 1 });
  const join = new LineJoin(LineJoinType.Bevel);
  // The fill here holds no record, so the target keeps its own, and the unset width leaves 12700;
  // cap 0 counts as given and replaces 1.
  target.merge(line({ Fill: new CUniFill(), Join: join, cap: 0 }));
  expect([target.Fill?.getRGBAColor().B, target.w, target.cap]).toEqual([3, 12_700, 0]);
  expect(target.Join).not.toBe(join);
  expect(target.Join).toEqual(join);
  // This line names no width, yet having no fill sets the target's width to 0.
  target.merge(CreateNoFillLine());
  expect([target.isNoFillLine(), target.w, target.isVisible()]).toEqual([true, 0, false]);
});

test('a line and its copy share the join, and only then is it common', () => {
  const first = line({ Join: new LineJoin(LineJoinType.Round), w: 1, headEnd: new EndArrow() });
  const copy = first.createDuplicate();
  expect([copy.Join === first.Join, copy.headEnd === first.headEnd]).toEqual([true, false]);
  expect(first.compare(copy)?.Join).toBe(first.Join);
  const second = line({ Join: new LineJoin(LineJoinType.Round), w: 2 });
  expect(first.compare(second)).toMatchObject({ Join: undefined, w: undefined, headEnd: undefined });
  expect(first.IsIdentical(second)).toBe(false);
  // IsIdentical goes by contents, so two separate but equal joins pass here, whereas compare drops
  // them.
  second.w = 1;
  second.headEnd = new EndArrow();
  expect(first.IsIdentical(second)).toBe(true);
});
