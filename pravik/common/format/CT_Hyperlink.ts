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
) {
  /** Gives it another target, which says itself what it does. */
  leadTo(id: string, tooltip: string | null | undefined): void {
    Object.assign(this, { id, tooltip: tooltip || undefined, action: undefined, invalidUrl: undefined });
  }
}

const playing = 'ppaction://media';
/** A click on a film or a sound plays it: shows elsewhere go by that. It leads nowhere. */
export const playOnClick = (): CT_Hyperlink => Object.assign(new CT_Hyperlink(), { id: '', action: playing });
export const leadsOn = (link: CT_Hyperlink | null | undefined): link is CT_Hyperlink =>
  Boolean(link) && link!.action !== playing;

export const hyperlink: FieldKind<CT_Hyperlink> = nested<CT_Hyperlink>(() => CT_Hyperlink);
