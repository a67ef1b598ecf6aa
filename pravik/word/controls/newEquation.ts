import { KweMath } from '../../common/base/namespaces.ts';
import type { ParaMath } from '../math/ParaMath.ts';

/** An equation that waits for its first sign. */
export function newEquation(): ParaMath {
  const equation = new KweMath.ParaMath();
  equation.Root.Correct_Content(true);
  return equation;
}
