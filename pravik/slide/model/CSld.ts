import type { KeptItems } from '../../common/base/records/keptItems.ts';
import type { CBg } from '../../common/format/masters/CBg.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';

/** What slides and all that they are made after have in common: a name, what lies behind everything, and the drawings. */
export class CSld {
  name: string | null = null;
  Bg: CBg | null = null;
  spTree: CGraphicObjectBase[] = [];
  kept: KeptItems | undefined = undefined;
}
