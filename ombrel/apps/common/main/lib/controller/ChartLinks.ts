/*
 * Gives the charts of texts and slides the link handling of ExternalLinks by wrapping the document
 * api in an object shaped like its Engine. Calls for listing, opening, changing and removing links
 * go straight through. An update runs here instead: the base class collects one answer per link,
 * each workbook is read into a binary, and the charts that use the link are given it.
 */
import type { kwe_CExternalReference } from '#pravik/common/base/ExternalReferenceBase.ts';
import { viewerPage } from '#pravik/common/base/viewerPage.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { loadPart } from '../component/loadPart.ts';
import { info } from '../component/messageBoxes.ts';
import { texts } from '../util/Locale.ts';
import type { ExternalLinksOptions } from '../view/ExternalLinksDlg.ts';
import { type Answer, type Engine, ExternalLinks } from './ExternalLinks.ts';

const t = texts('Common.Controllers.ChartLinks', {
  txtTitle: 'Linked data',
  textNone: 'No chart shows data from another workbook.',
  textSame: 'The charts show already what this workbook holds.',
  warnUpdateExternalData:
    'Charts show data from other workbooks. Do you want to update them?\nUpdate them only if you trust where the data come from.',
});

/** The workbook of an answer as an editor binary; undefined where it can't be read, null where nobody gave its password. */
async function readSource({ url, fileType }: Answer): Promise<Uint8Array | null | undefined> {
  // Only blob addresses are read. An answer without an address counts as unreadable, which the
  // update reports as a failure.
  if (!url?.startsWith('blob:')) return undefined;
  const bytes = new Uint8Array(await (await fetch(url)).arrayBuffer());
  // The bytes are in memory by now, so the blob can be released; the same address can't be fetched
  // again afterwards.
  URL.revokeObjectURL(url);
  try {
    return await viewerPage()?.readWorkbook?.(`source.${fileType}`, bytes);
  } catch (error) {
    console.error(error);
    return undefined;
  }
}

/** The same for texts and slides, whose charts can show data of other workbooks. */
export class ChartLinks extends ExternalLinks {
  override setApi(api: Engine | kwe_docs_api): void {
    super.setApi(this.engineOf(api as kwe_docs_api));
  }

  protected override question(): string {
    return t.warnUpdateExternalData;
  }
  protected override dialogTexts(): Pick<ExternalLinksOptions, 'texts'> {
    return { texts: { title: t.txtTitle, none: t.textNone } };
  }

  private engineOf(api: kwe_docs_api): Engine {
    return {
      kwe_registerCallback: (name, handler) => api.kwe_registerCallback(name, handler),
      kwe_unregisterCallback: (name, handler) => api.kwe_unregisterCallback(name, handler),
      kwe_getExternalReferences: () => api.kwe_getExternalReferences(),
      kwe_removeExternalReferences: (links) => api.kwe_removeExternalReferences(links),
      kwe_openExternalReference: (link) => api.kwe_openExternalReference(link),
      kwe_changeExternalReference: (link, source) => api.kwe_changeExternalReference(link, source),
      kwe_updateExternalReferences: (links) => void this.update(api, links),
      kwe_checkExternalReferences: () => {
        if (api.kwe_getExternalReferences().length > 0) this.onNeedUpdateExternalReferenceOnOpen();
      },
      kwe_getConnections: () => [],
      kwe_getUpdateLinks: () => false,
      canEdit: () => !api.isViewMode,
    };
  }

  private async update(api: kwe_docs_api, links: readonly kwe_CExternalReference[]): Promise<void> {
    this.onStartUpdateExternalReference(true);
    // The base class answers through a callback. Answers are matched to links by position, so both
    // lists must keep the same order.
    const answers = await new Promise<readonly Answer[]>((resolve) => this.onUpdateExternalReference(links, resolve));
    const part = await loadPart(() => import('#pravik/cell/charts/linkedChart.ts'));
    let isAnyChanged = false;
    let isAnyFailed = false;
    for (const [place, link] of part ? links.entries() : []) {
      const answer = answers[place];
      // A missing answer or one with an error becomes null, like a password nobody gave: the link
      // is skipped without a message. Undefined means an unreadable file and goes on to the
      // failure message below.
      const binary = answer && !answer.error ? await readSource(answer) : null;
      // Nobody has given a file, or its password.
      if (binary === null) {
        isAnyFailed = true;
        continue;
      }
      // Three outcomes: false is told as a failure, true counts as a change, and anything else is
      // neither.
      const isShown = binary ? api.updateCharts(link, (charts) => part!.showLinkedData(charts, binary)) : false;
      if (isShown === false) {
        this.tellOfFailure(link);
        isAnyFailed = true;
      }
      isAnyChanged ||= isShown === true;
    }
    // Said only if no link changed or failed, and not while the links dialog is open.
    if (!isAnyChanged && !isAnyFailed && !this.externalLinksDlg) info({ msg: t.textSame });
    this.onStartUpdateExternalReference(false);
  }
}
