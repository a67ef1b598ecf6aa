import { flag, wrapped } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { ApiFormBase, ApiRun, private_CheckForm, private_GetLogicDocument } from './frame.ts';

type Hooks = Readonly<Record<string, unknown>>;

/** The text of one element; nothing for what is none, and for what a tracked change has removed. */
export function signOf(run: ParaRun, element: CRunElementBase): string {
  const part = { Text: '', BreakOnNonText: false, TabSymbol: '\t', NewLineSeparator: '\n' };
  run.addTextOf([element], part);
  return part.Text;
}

/** Goes through the text of a document and tells a script of its runs, their text and the forms in them. */
export class ApiDocumentVisitor extends Wrapper {
  constructor(private readonly hooks: Hooks) {
    super();
  }

  tell(hook: 'Run' | 'RunEnd' | 'Text' | 'Form', value: unknown): unknown {
    const call = this.hooks[hook];
    return typeof call === 'function' ? call(value) : undefined;
  }

  /** A true answer to "Run" passes over the text. */
  visit(run: ParaRun, isStart: boolean): unknown {
    if (run.Content.length === 1 && run.IsParaEndRun()) return undefined;
    if (!isStart) return this.tell('RunEnd', new ApiRun(run));
    if (this.tell('Run', new ApiRun(run)) === true) return true;
    let collected = '';
    const report = (): void => {
      if (collected) this.tell('Text', collected);
      collected = '';
    };
    for (const element of run.Content) {
      const sign = signOf(run, element);
      collected += sign;
      if (sign) continue;
      report();
      const form = element instanceof ParaDrawing && element.IsForm() ? element.GetInnerForm() : null;
      const wrapper = form && private_CheckForm(form as CInlineLevelSdt);
      if (wrapper instanceof ApiFormBase) return this.tell('Form', wrapper);
    }
    report();
    return undefined;
  }
}

const visitor = methodFor<ApiDocumentVisitor>();
addWrapperMethods('ApiDocumentVisitor', ApiDocumentVisitor, 'documentVisitor', {
  run: visitor([wrapped([ApiRun]), flag(true)], (own, { Run }, isStart) => own.visit(Run, isStart)),
  /** Visits all runs of the document in their order. */
  VisitDocument: visitor([], (own) => {
    private_GetLogicDocument().CheckRunContent((run) => {
      own.visit(run, true);
      own.visit(run, false);
      return false;
    });
    return true;
  }),
});
