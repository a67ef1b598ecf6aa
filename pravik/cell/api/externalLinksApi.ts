import { SpreadsheetTable } from '../../common/base/codes/binary/spreadsheetBinary.ts';
import { WorkbookLinksUpdate } from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import type { kwe_CExternalReference } from '../../common/base/ExternalReferenceBase.ts';
import type { kwe_CHandlersList } from '../../common/base/kwe_CHandlersList.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { viewerPage } from '../../common/base/viewerPage.ts';
import { readConnections } from '../external/CT_Connection.ts';
import { ExternalReference } from '../external/ExternalReference.ts';
import { CExternalDataLoader, type LinkAnswer } from '../external/update/CExternalDataLoader.ts';
import type { DesktopHost } from '../external/update/CExternalDataPromiseGetter.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

const desktopHost = (): DesktopHost | null => {
  const host = (window as { KweDesktopEditor?: Partial<DesktopHost> }).KweDesktopEditor;
  return host?.convertFile ? (host as DesktopHost) : null;
};

/** Links to other workbooks. */
export const externalLinksApi = methodsOf<kwe_spreadsheet_api>()({
  /** Lets the interface hear of links. */
  tellOfLinks(handlers: kwe_CHandlersList): void {
    const tell = (): void => this.sendEvent('kwe_onUpdateExternalReferenceList');
    handlers.add('kwe_onUpdateExternalReferenceList', tell);
    handlers.add('changeUpdateLinks', tell);
    handlers.add('unknownLinks', () => this.sendEvent('kwe_onNeedUpdateExternalReference'));
  },

  /** The links, in their order. */
  kwe_getExternalReferences(): kwe_CExternalReference[] {
    return this.workbook?.externalReferences.map((link) => link.getKweLink()) ?? [];
  },
  /** Says that a workbook with links was opened, unless it wants no question about them. */
  kwe_checkExternalReferences(): void {
    const { workbook } = this;
    const isQuiet = workbook?.workbookPr.UpdateLinks === WorkbookLinksUpdate.never;
    if (workbook?.externalReferences.some((link) => link instanceof ExternalReference) && !isQuiet)
      this.sendEvent('kwe_onNeedUpdateExternalReferenceOnOpen');
  },

  /**
   * Asks for the sources of links, and takes what they hold. "kwe_onUpdateExternalReference" gets the links and a function for
   * the answers, in the same order. That is one step to undo, or part of the last one, which has changed the links.
   */
  kwe_updateExternalReferences(links: readonly kwe_CExternalReference[], isOfLastStep = false): void {
    const { workbook } = this;
    const wanted = links.filter(({ externalReference }) => externalReference instanceof ExternalReference);
    if (!workbook || !this.canEdit() || wanted.length === 0) return;
    // One update waits for the other.
    this.linksUpdate = this.linksUpdate.then(async () => {
      if (this.workbook !== workbook) return;
      this.sendEvent('kwe_onStartUpdateExternalReference', true);
      const answers = await new Promise<readonly (LinkAnswer | null)[]>((resolve) =>
        this.sendEvent('kwe_onUpdateExternalReference', wanted, resolve),
      );
      if (this.workbook === workbook) {
        const references = wanted.map(({ externalReference }) => externalReference as ExternalReference);
        const loader = new CExternalDataLoader(references, this, desktopHost(), isOfLastStep);
        const failed = await loader.resolveUpdateData(workbook, answers);
        if (isOfLastStep) {
          // The file may have been saved since.
          sheetHistory().NoteOtherChange();
          this.onDocumentChanged();
        }
        this.view.refresh();
        this.onSelection();
        for (const { reference, missing } of failed)
          this.sendEvent('kwe_onErrorUpdateExternalReference', reference.getKweLink(), missing);
      }
      this.sendEvent('kwe_onStartUpdateExternalReference', false);
    });
  },
  /** Has the viewer read a workbook that was taken from the device or given by the host. No other address is called. */
  async getConvertedXLSXFileFromUrl({ url, format }: { url: string; format: string }): Promise<Uint8Array | null> {
    if (!url.startsWith('blob:')) return null;
    const bytes = new Uint8Array(await (await fetch(url)).arrayBuffer());
    URL.revokeObjectURL(url);
    return (await viewerPage()?.readWorkbook?.(`source.${format}`, bytes)) ?? null;
  },

  /** Lets a link lead to another workbook. */
  kwe_changeExternalReference(link: kwe_CExternalReference, source: LinkAnswer): kwe_CExternalReference | null {
    const { workbook } = this;
    const old = link.externalReference;
    const place = workbook?.externalReferences.indexOf(old as ExternalReference) ?? -1;
    if (!workbook || place < 0 || !(old instanceof ExternalReference) || !this.canEdit()) return null;
    const changed = old.clone(true);
    changed.setSource(source);
    this.edit(() => workbook.changeExternalReference(place + 1, changed));
    return changed.getKweLink();
  },
  /** What can be opened for a link; null for one that leads to no workbook. */
  kwe_openExternalReference: (link: kwe_CExternalReference): kwe_CExternalReference | null =>
    link.kwe_canUpdate() ? link : null,

  /** Cells that read a link keep their values. */
  kwe_removeExternalReferences(links: readonly kwe_CExternalReference[]): void {
    const { workbook } = this;
    if (!workbook || !this.canEdit()) return;
    this.edit(() => workbook.removeExternalReferences(links));
    this.view.refresh();
    this.onSelection();
  },

  /** Connections to data elsewhere. They are kept and never opened; what they say beside their names may be secret. */
  kwe_getConnections(): { readonly name: string; readonly type: number | null }[] {
    const parts = this.workbook?.keptTables.get(SpreadsheetTable.PackageParts);
    return readConnections(parts).map(({ name, type }) => ({ name: name ?? '', type }));
  },

  kwe_getUpdateLinks(): boolean {
    return this.workbook?.getUpdateLinks() ?? false;
  },
  kwe_setUpdateLinks(isAlways: boolean): void {
    const { workbook } = this;
    if (workbook && this.canEdit()) this.edit(() => workbook.setUpdateLinks(isAlways, true));
  },
});
