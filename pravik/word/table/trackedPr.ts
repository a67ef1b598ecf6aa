import { g_oIdCounter, History } from '../../common/base/globals.ts';
import type { TrackedFormatting } from '../../common/formatting/TrackedFormattingChange.ts';
import type { TrackedRecord } from '../../common/formatting/TrackedRecord.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { LogicDocument } from '../document/documentServices.ts';

interface FormattedPart<Pr extends TrackedRecord> {
  Pr: Pr;
  GetLogicDocument(): LogicDocument | null;
  updateTrackRevisions(): void;
}

type PrChangeClass<Owner, Pr> = new (
  owner: Owner,
  Old: TrackedFormatting<Pr>,
  New: TrackedFormatting<Pr>,
) => CChangesBase<Owner & object>;

/** Keeps the formatting as it was before the first tracked change of it. */
export function keepPrBeforeChange<Pr extends TrackedRecord, Owner extends FormattedPart<Pr>>(
  owner: Owner,
  Change: PrChangeClass<Owner, Pr>,
): void {
  const { Pr } = owner;
  if (Pr.HavePrChange() || !owner.GetLogicDocument()?.IsTrackRevisions()) return;
  Pr.AddPrChange();
  const none = { PrChange: undefined, ReviewInfo: undefined };
  const kept = { PrChange: Pr.PrChange as Pr, ReviewInfo: Pr.ReviewInfo };
  History.Add(new Change(owner, none, kept) as unknown as CChangesBase);
  owner.updateTrackRevisions();
}

/** While objects are being read the styles are not there yet, and formatting can't be compiled. */
export const isReading = (): boolean => g_oIdCounter.m_bLoad || g_oIdCounter.m_bRead;
