import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { CChangesContentBase } from '../../common/history/changes/CChangesContentBase.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CChangesRunOnEndSplit, CChangesRunOnStartSplit } from '../run/runChanges.ts';

/** Letters that come into a run; out of another one, where that was cut. */
export interface AddedLetters {
  readonly run: ParaRun;
  readonly items: readonly CRunElementBase[];
  readonly cut: CChangesRunOnStartSplit | null;
}

/** What these changes add to the runs of texts. */
export function* lettersIn(changes: readonly CChangesBase[]): Generator<AddedLetters> {
  let cut: CChangesRunOnStartSplit | null = null;
  for (const change of changes) {
    if (change instanceof CChangesRunOnStartSplit) cut = change;
    else if (change instanceof CChangesRunOnEndSplit) cut = null;
    const run = change.Class as ParaRun;
    if (!change.IsContentChange() || !change.IsAdd() || !run.IsRun?.() || run.IsMathRun()) continue;
    yield { run, items: (change as unknown as CChangesContentBase<ParaRun, CRunElementBase>).Items, cut };
  }
}
