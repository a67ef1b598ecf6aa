import { changeBelongings } from '../belongings/followers.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { controlsOf, keptWith, type SheetControl } from './SheetControl.ts';

/**
 * Looks at the controls before a step. The function that it answers is called at the end of the step: controls whose cells were
 * emptied are cleared. One whose cell was empty before is as its file says.
 */
export function watchControls(workbook: Workbook): () => void {
  const isSet = ({ values: { checked, val, sel } }: SheetControl): boolean => Boolean(checked || val || sel);
  const filled = new Set(
    workbook.aWorksheets.flatMap((ws) =>
      controlsOf(ws).filter((one) => isSet(one) && one.source && !one.isSourceEmpty),
    ),
  );
  return () => {
    if (filled.size === 0) return;
    for (const ws of workbook.aWorksheets) {
      const cleared = new Set(controlsOf(ws).filter((one) => filled.has(one) && one.isSourceEmpty));
      if (cleared.size === 0) continue;
      changeBelongings(ws, () => {
        ws.kept = keptWith(ws, (one) =>
          cleared.has(one) ? one.bytesWith({ checked: null, val: null, sel: null }) : one.bytes,
        );
      });
    }
  };
}
