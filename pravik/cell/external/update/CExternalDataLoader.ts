import type { Workbook } from '../../workbook/Workbook.ts';
import type { ExternalReference } from '../ExternalReference.ts';
import type { SourceOfHost } from '../ExternalReferenceBase.ts';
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
    let isUpdated = false;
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
      externalReference.initFromObj(data);
      const missing = externalReference.updateFrom(source, wanted.get(externalReference) ?? new Map());
      if (missing.length > 0) failed.push({ reference: externalReference, missing });
      isUpdated = true;
    }
    if (isUpdated) {
      workbook.dependencyFormulas.onNamesChanged();
      workbook.dependencyFormulas.calcTree(true);
    }
    return failed;
  }
}
