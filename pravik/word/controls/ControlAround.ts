import { historyitem_SdtPr_Around } from '../../common/base/codes/historyItems.ts';
import { g_oTableId, History } from '../../common/base/globals.ts';
import { type KeptItems, keptText } from '../../common/base/records/keptItems.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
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
  Get_Id?(): string;
  controls: readonly ControlAround[];
}

export const noControls: readonly ControlAround[] = [];

/** They are known by the controls that answer for them. */
const controlList: FieldKind<readonly ControlAround[]> = {
  copy: (controls) => controls,
  isEqual: Object.is,
  write(writer, controls) {
    writer.WriteLong(controls.length);
    for (const { control } of controls) writer.WriteString2(control?.Id ?? '');
  },
  read: (reader) =>
    Array.from(
      { length: reader.GetLong() },
      () => g_oTableId.Get_ById<SurroundingControl>(reader.GetString2())?.around ?? [],
    ).flat(),
};
const CChangesAround = propertyChange(historyitem_SdtPr_Around, controlList, (holder: Surrounded, controls) => {
  holder.controls = controls ?? noControls;
});

/** Puts controls around something that comes into the document. */
export function surround(holder: Surrounded, controls: readonly ControlAround[]): void {
  if (controls === holder.controls || (!controls.length && !holder.controls.length)) return;
  History.Add(new CChangesAround(holder, holder.controls, controls));
  holder.controls = controls;
}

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
    const controls = block.controls.flatMap((around) => {
      const { control } = around;
      const isWhole = control?.isRemoved === false && control.isAroundAll?.(all) === true;
      if (!known.has(around)) known.set(around, isWhole ? control.copyFor?.(copy) : undefined);
      return known.get(around) ?? [];
    });
    surround(copy, controls);
  }
}

/** What comes between two neighbours stands in the controls that both stand in. */
export function controlsBetween(before?: Surrounded | null, after?: Surrounded | null): readonly ControlAround[] {
  if (!before?.controls.length || !after?.controls.length) return noControls;
  const end = before.controls.findIndex((control, depth) => control !== after.controls[depth]);
  return end < 0 ? before.controls : before.controls.slice(0, end);
}

/** The controls of a table or of rows that were copied belong to the copy alone. */
export function takeOwnControls(table: Pick<CTable, 'Content'>): void {
  const copies = new Map<ControlAround, ControlAround>();
  const take = (holder: Surrounded, cell: CTableCell | undefined): void => {
    if (!holder.controls.length || !cell) return;
    const own = holder.controls
      .filter((control) => !control.control?.isRemoved)
      .map((control) => {
        const copy = copies.get(control) ?? control.copyTo(cell);
        copies.set(control, copy);
        return copy;
      });
    surround(holder, own);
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
