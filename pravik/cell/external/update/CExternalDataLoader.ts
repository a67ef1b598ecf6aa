import type { SourceOfHost } from '../../../common/base/ExternalReferenceBase.ts';
import type { Workbook } from '../../workbook/Workbook.ts';
import type { ExternalReference } from '../ExternalReference.ts';
import { CExternalDataPromiseGetter, type DesktopHost } from './CExternalDataPromiseGetter.ts';
import { readSource } from './readSource.ts';

/** What somebody answers who was asked for the source of a link. */
export interface LinkAnswer extends SourceOfHost {
  /** Why there is none. */
  readonly error?: string;
  readonly url?: string;
  readonly fileType?: string;
  readonly token?: string;
  /** It is as it was when the cells were read last. */
  readonly notChangedFile?: boolean;
}

/** What the loader needs of the editor. */
export interface SourceReader {
  /** Makes an editor binary of a workbook; null where that fails. */
  getConvertedXLSXFileFromUrl(source: { url: string; format: string; token?: string }): Promise<Uint8Array | null>;
  /** Changes the workbook in one step. */
  edit(action: () => void): void;
}

/** A link that could not be brought up to date: its source can't be read, or lacks sheets. */
export interface LinkFailure {
  readonly reference: ExternalReference;
  readonly missing: readonly string[];
}

/** Brings what a workbook knows of others up to date, once there are answers for all of them. */
export class CExternalDataLoader {
  constructor(
    readonly externalReferences: readonly ExternalReference[],
    readonly api: SourceReader,
    private readonly desktop: DesktopHost | null = null,
    /** The links have just been changed: what they learn belongs to that step, and is undone with it. */
    private readonly isOfLastStep = false,
  ) {}

  getExternalReference(place: number): ExternalReference | null {
    return this.externalReferences[place] ?? null;
  }

  /** The answers are in the order of the links. */
  async resolveUpdateData(workbook: Workbook, answers: readonly (LinkAnswer | null)[]): Promise<LinkFailure[]> {
    const getters = this.externalReferences.flatMap((reference, place) => {
      const answer = answers[place];
      const isThere = answer && !answer.error && !answer.notChangedFile;
      return this.desktop || isThere
        ? new CExternalDataPromiseGetter(this.api, reference, answer ?? {}, this.desktop)
        : [];
    });
    return this.doUpdate(workbook, getters);
  }

  private async doUpdate(workbook: Workbook, getters: readonly CExternalDataPromiseGetter[]): Promise<LinkFailure[]> {
    const found = await Promise.all(getters.map(async (getter) => ({ ...getter, binary: await getter.getPromise() })));
    const failed: LinkFailure[] = [];
    workbook.noteLinkedNames();
    const wanted = workbook.linkedRanges(true);
    const updates = new Map<ExternalReference, ExternalReference>();
    for (const { externalReference, data, binary } of found) {
      // Somebody may have removed the link meanwhile.
      if (!workbook.externalReferences.includes(externalReference)) continue;
      const source = binary && readSource(workbook, binary);
      if (!source) {
        failed.push({ reference: externalReference, missing: [] });
        continue;
      }
      // A file of text has one sheet without a name.
      const [sheet, ...others] = externalReference.SheetNames;
      if (data.fileType === 'csv' && sheet && others.length === 0) source.aWorksheets[0]!.sName = sheet;
      const updated = this.isOfLastStep ? externalReference : externalReference.clone(true);
      const missing = updated.updateFrom(source, wanted.get(externalReference) ?? new Map());
      if (!updated.SheetNames.some((name) => source.getWorksheetByName(name))) {
        failed.push({ reference: externalReference, missing: missing.length > 0 ? missing : updated.SheetNames });
        continue;
      }
      // A link doesn't begin to lead to what may be the wrong file.
      if (missing.length > 0) failed.push({ reference: updated, missing });
      else updated.initFromObj(data);
      updates.set(externalReference, updated);
    }
    if (updates.size === 0) return failed;
    if (this.isOfLastStep) workbook.dependencyFormulas.onNamesChanged();
    else this.api.edit(() => workbook.updateExternalReferences(updates));
    workbook.dependencyFormulas.calcTree(true);
    return failed;
  }
}
