import { bool, nested, text } from '../base/records/kinds.ts';
import type { FieldKind } from '../base/records/record.ts';
import { FlagsRecord } from './base/FlagsRecord.ts';
import { formatRecord } from './base/formatRecord.ts';

/** What happens when a drawing is clicked, or when the pointer rests on it. */
export class CT_Hyperlink extends formatRecord(
  {
    snd: text,
    /** The target: an address, or the id of a relationship to it. */
    id: text,
    invalidUrl: text,
    /** Something other than a jump to an address, such as a jump within the presentation. */
    action: text,
    tgtFrame: text,
    tooltip: text,
    history: bool,
    highlightClick: bool,
    endSnd: bool,
    /** The text of the link keeps the colour that it has. */
    ownColor: bool,
  },
  FlagsRecord,
) {}

export const hyperlink: FieldKind<CT_Hyperlink> = nested<CT_Hyperlink>(() => CT_Hyperlink);
