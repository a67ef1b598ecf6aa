import { type KeptItems, keptText } from '../../common/base/records/keptItems.ts';
import type { CSdtPr } from './CSdtPr.ts';

/**
 * A content control of a file that no control here can be: it stands around rows or cells of a table, or around blocks
 * among which a section ends. All that it held share it, and it is written once around those of them that are left and
 * still stand together.
 */
export class ControlAround {
  /** What the file says of the control, but for what it holds. */
  /** The settings that somebody has changed since: they go into the file in the place of those that were kept. */
  changed: CSdtPr | null = null;

  constructor(readonly kept: KeptItems) {}
}

/** What controls can stand around; the outermost comes first. */
export interface Surrounded {
  controls: readonly ControlAround[];
}

export const noControls: readonly ControlAround[] = [];

/** What a copy takes along: the ids among the file's own letters can exist once only. */
export function withoutOwn(kept: KeptItems | undefined): KeptItems | undefined {
  return kept?.some(({ item }) => item === keptText) ? kept.filter(({ item }) => item !== keptText) : kept;
}
