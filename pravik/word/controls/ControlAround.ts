import { type KeptItems, keptText } from '../../common/base/records/keptItems.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableCell } from '../table/CTableCell.ts';
import type { CellControl } from './CellControl.ts';
import type { CSdtPr } from './CSdtPr.ts';
import type { SurroundingControl } from './SurroundingControl.ts';

/**
 * A content control of a file that no control here can be: it stands around rows or cells of a table, or around blocks
 * among which a section ends. All that it held share it, and it is written once around those of them that are left and
 * still stand together.
 */
export class ControlAround {
  /** The settings that somebody has changed since: they go into the file in the place of those that were kept. */
  changed: CSdtPr | null = null;
  /** What answers for it, as other controls do. */
  control: SurroundingControl | null = null;

  /** `kept` is what the file says of the control, but for what it holds. */
  constructor(readonly kept: KeptItems) {}

  /** The same around a copy of what it holds. */
  copyTo(cell: CTableCell): ControlAround {
    const copy = new ControlAround(withoutOwn(this.kept) ?? []);
    copy.control = (this.control as CellControl | null)?.copyTo(cell, copy) ?? null;
    copy.changed = copy.control?.Pr ?? this.changed;
    return copy;
  }
}

/** What controls can stand around; the outermost comes first. */
export interface Surrounded {
  controls: readonly ControlAround[];
}

export const noControls: readonly ControlAround[] = [];

/** Those around a block that answer as other controls do. */
export const controlsOf = ({ controls }: Surrounded): readonly SurroundingControl[] =>
  controls.length ? controls.flatMap(({ control }) => (control && !control.isRemoved ? [control] : [])) : [];

/** Gives copies of blocks the controls around them that no other block has. */
export function copyControls(blocks: readonly Surrounded[], copies: readonly (Surrounded | null)[]): void {
  const known = new Map<ControlAround, ControlAround | undefined>();
  const all = new Set<object>(blocks.filter((_, index) => copies[index]));
  for (const [index, block] of blocks.entries()) {
    const copy = copies[index];
    if (!copy || !block.controls.length || copy === block) continue;
    copy.controls = block.controls.flatMap((around) => {
      const { control } = around;
      const isWhole = control?.isRemoved === false && control.isAroundAll?.(all) === true;
      if (!known.has(around)) known.set(around, isWhole ? control.copyFor?.(copy) : undefined);
      return known.get(around) ?? [];
    });
  }
}

/** What comes between two neighbours stands in the controls that both stand in. */
export function controlsBetween(before?: Surrounded | null, after?: Surrounded | null): readonly ControlAround[] {
  if (!before?.controls.length || !after?.controls.length) return noControls;
  const end = before.controls.findIndex((control, depth) => control !== after.controls[depth]);
  return end < 0 ? before.controls : before.controls.slice(0, end);
}

/** The controls of a table that was copied belong to the copy alone. */
export function takeOwnControls(table: CTable): void {
  const copies = new Map<ControlAround, ControlAround>();
  const take = (holder: Surrounded, cell: CTableCell | undefined): void => {
    if (!holder.controls.length || !cell) return;
    holder.controls = holder.controls
      .filter((control) => !control.control?.isRemoved)
      .map((control) => {
        const copy = copies.get(control) ?? control.copyTo(cell);
        copies.set(control, copy);
        return copy;
      });
  };
  for (const row of table.Content) {
    take(row, row.Content[0]);
    for (const cell of row.Content) take(cell, cell);
  }
}

/** What a copy takes along: the ids among the file's own letters can exist once only. */
export function withoutOwn(kept: KeptItems | undefined): KeptItems | undefined {
  return kept?.some(({ item }) => item === keptText) ? kept.filter(({ item }) => item !== keptText) : kept;
}
