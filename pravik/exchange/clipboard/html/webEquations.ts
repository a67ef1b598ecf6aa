import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import { MathMLReader } from '../../../word/math/input/mathml/MathML.ts';
import type { ParaMath } from '../../../word/math/ParaMath.ts';
import { isBlockName } from './htmlNodes.ts';

// Web pages draw equations of many small texts, which say nothing to whoever hears them. For them an equation stands
// beside it, out of sight: that is the one to paste.

const isSeen = (element: Element): boolean => element.getClientRects().length > 0;

/** Takes away what stands for the eyes beside an equation; answers the equations. */
export function takeWebEquations(body: Element): Element[] {
  const equations = Array.from(body.querySelectorAll('math')).filter(isSeen);
  for (const equation of equations) {
    let holder = equation.parentElement;
    for (let step = 0; step < 2 && holder && holder !== body && !isBlockName(holder.nodeName); step++) {
      const siblings = Array.from(holder.parentElement!.children);
      for (const one of siblings) if (one !== holder && one.getAttribute('aria-hidden') === 'true') one.remove();
      holder = holder.parentElement;
    }
  }
  return equations;
}

/** Puts equations in a line, for places that have none. */
export function writeOutWebEquations(body: Element): void {
  for (const equation of takeWebEquations(body)) {
    const markup = new XMLSerializer().serializeToString(equation);
    const read = (): string =>
      (new MathMLReader().toParaMath(markup) as unknown as ParaMath).Root.GetTextContent().str as string;
    equation.replaceWith(ExecuteNoHistory(read, null, []));
  }
}
