/*
 * Runs the updates of values that a workbook reads from other workbooks. An update starts from the
 * question on opening, the dialog or an event, and goes to the engine, which calls back with the
 * links that need sources. These are queued and answered one at a time, from a source just
 * changed, from chosen files or from the host, and the collected answers return to the engine in
 * one call. The outcome is kept by link id and shown in the dialog while that is open, or in a
 * message if the update began elsewhere. Without `setApi` no update starts.
 */
import { chooseFiles } from '#pravik/common/base/chooseFiles.ts';
import { c_oKweExternalReferenceType, type kwe_CExternalReference } from '#pravik/common/base/ExternalReferenceBase.ts';
import { loadDialog } from '../component/loadPart.ts';
import { warning } from '../component/messageBoxes.ts';
import { Controller } from '../core/Controller.ts';
import { Gateway } from '../core/Gateway.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { texts } from '../util/Locale.ts';
import type { ExternalLinksDlg, ExternalLinksOptions, LinksEngine } from '../view/ExternalLinksDlg.ts';

const t = texts('Common.Controllers.ExternalLinks', {
  warnUpdateExternalData:
    'Formulas of this workbook read other workbooks. Do you want to update their values?\nUpdate them only if you trust where they come from.',
  warnUpdateExternalAutoupdate:
    'This workbook wants the values that it has from other workbooks to be updated now. Go on only if you trust where they come from.',
  warnUnknown:
    'A formula reads cells of another workbook that are not known here yet. To get their values, choose the file in the list of links.',
  textUpdate: 'Update',
  textDontUpdate: "Don't update",
  textContinue: 'Continue',
  textTurnOff: 'Turn off',
  textLinks: 'Show links',
  textLater: 'Later',
  errorNotChosen: 'No file of this name was chosen',
  errorSilent: 'There was no answer',
  errorSheets: 'Known values stay: the file has no such sheet',
  errorUnreadable: 'Known values stay: the file could not be read',
  textOk: 'Up to date',
});

/** An answer for one link, as the host or the person gives it. */
export interface Answer {
  /**
   * A text here marks the link as failed. The answer still goes to the engine, so that the answers
   * after it keep their positions.
   */
  readonly error?: string;
  readonly url?: string;
  readonly fileType?: string;
  readonly path?: string;
}
/**
 * Takes the answers in the order of the links that came with it; position alone tells which link
 * an answer is for.
 */
export type Answers = (answers: readonly Answer[]) => void;

export interface Engine extends LinksEngine {
  canEdit(): boolean;
  /**
   * `isOfLastStep` is passed, as true, only for the update that follows a change of source.
   */
  kwe_updateExternalReferences(links: readonly kwe_CExternalReference[], isOfLastStep?: boolean): void;
  kwe_changeExternalReference(link: kwe_CExternalReference, source: Answer): kwe_CExternalReference | null;
  kwe_checkExternalReferences(): void;
  /** What to open for a link; null for one that leads to no document. */
  kwe_openExternalReference(link: kwe_CExternalReference): kwe_CExternalReference | null;
}

/**
 * A flag that is missing counts as false: with no config at all, the person picks files both for
 * updates and for a change of source.
 */
interface HostMode {
  readonly mode?: string;
  /** The host has the sources of links, and lets people choose others. */
  readonly canRequestReferenceData?: boolean;
  readonly canRequestReferenceSource?: boolean;
  /** It opens other documents. */
  readonly canRequestOpen?: boolean;
}

/** Milliseconds after which a host counts as one without an answer. */
const patience = 30_000;
const workbooks = '.xlsx,.xlsm,.xltx,.xls,.ods,.csv';

/**
 * 'Sales.2024.CSV' gives 'csv'; a name without an extension, such as 'Sales', counts as 'xlsx'.
 */
const extensionOf = (name: string): string => /\.([^.]+)$/.exec(name)?.[1]?.toLowerCase() ?? 'xlsx';
const answerOf = (file: File): Answer => ({ url: URL.createObjectURL(file), fileType: extensionOf(file.name) });
/**
 * Cuts after the last slash of either kind: 'C:\Books\Sales.xlsx' gives 'sales.xlsx'. Lower case,
 * because it is compared with the lowered names of chosen files.
 */
const nameOf = (source: string): string => source.slice(source.search(/[^/\\]*$/)).toLowerCase();

/** Links to other workbooks: asks for their sources, the host or the person, and lists them. */
export class ExternalLinks extends Controller {
  private api: Engine | null = null;
  private host: HostMode = {};
  protected externalLinksDlg: ExternalLinksDlg | null = null;
  private externalSource: kwe_CExternalReference | null = null;
  /** What the person has chosen for the update that comes next. */
  private chosen: readonly File[] = [];
  /** The source that somebody has just put in the place of another one. */
  private prepared: Answer | null = null;
  /**
   * Status text by link id. The dialog is given this same map, so it also has the outcomes of
   * updates that ran before it opened.
   */
  private readonly linkStatus = new Map<string, string>();
  /**
   * True for updates begun in the dialog: their failures raise no message, even if the dialog has
   * been closed by then.
   */
  protected isFromDlg = false;
  private isUpdating = false;
  private isUnknownTold = false;
  private queue: kwe_CExternalReference[] = [];
  /**
   * The link whose answer is awaited. While it is null, an answer that comes in is ignored.
   */
  private current: kwe_CExternalReference | null = null;
  private answers: Answer[] = [];
  /** What went wrong in this update: one notice says it all. */
  private failures: string[] = [];
  private callback: Answers | null = null;
  private timer: ReturnType<typeof setTimeout> | undefined;

  override onLaunch(): void {
    Gateway.on({
      init: ({ config }: { config?: HostMode }) => {
        this.host = config ?? {};
      },
      setreferencedata: (answer: Answer) => this.setReferenceData(answer),
      setreferencesource: (answer: Answer) => this.setReferenceSource(answer),
    });
    NotificationCenter.on({
      'data:externallinks': () => void this.onExternalLinks(),
      'data:updatereferences': (links: readonly kwe_CExternalReference[], isFromDlg = false) =>
        this.updateReferences(links, isFromDlg),
      'data:openlink': (link?: kwe_CExternalReference) => this.openLink(link),
    });
  }

  setApi(api: Engine): void {
    this.api = api;
    const events = {
      kwe_onDocumentContentReady: () => {
        this.isUnknownTold = false;
        this.linkStatus.clear();
        if (this.host.canRequestReferenceData && api.canEdit()) api.kwe_checkExternalReferences();
      },
      kwe_onNeedUpdateExternalReferenceOnOpen: () => this.onNeedUpdateExternalReferenceOnOpen(),
      kwe_onNeedUpdateExternalReference: () => this.onNeedUpdateExternalReference(),
      kwe_onStartUpdateExternalReference: (isUpdating: boolean) => this.onStartUpdateExternalReference(isUpdating),
      kwe_onUpdateExternalReference: (links: readonly kwe_CExternalReference[], answer: Answers) =>
        this.onUpdateExternalReference(links, answer),
      kwe_onErrorUpdateExternalReference: (link: kwe_CExternalReference, missing: readonly string[]) =>
        this.tellOfFailure(link, missing),
    };
    for (const [name, handler] of Object.entries(events)) api.kwe_registerCallback(name, handler);
  }

  async onExternalLinks(): Promise<void> {
    const part = await loadDialog(() => import('../view/ExternalLinksDlg.ts'));
    // Checked after the wait, not before: two quick requests may both be loading, and the second
    // must find the dialog of the first.
    if (!part || !this.api || this.externalLinksDlg) return;
    const dialog = new part.ExternalLinksDlg({
      api: this.api,
      isUpdating: this.isUpdating,
      canRequestOpen: this.host.canRequestOpen === true,
      ...this.dialogTexts(),
      linkStatus: this.linkStatus,
      handler: () => NotificationCenter.trigger('edit:complete'),
    });
    this.externalLinksDlg = dialog;
    dialog.on('close', () => {
      this.externalLinksDlg = null;
    });
    dialog.on('change:source', (link: kwe_CExternalReference) => {
      // The answer with the new source names no link, so the link is remembered here until
      // `setReferenceSource` takes it.
      this.externalSource = link;
      if (this.host.canRequestReferenceSource) Gateway.requestReferenceSource();
      else chooseFiles(workbooks, ([file]) => file && this.setReferenceSource({ ...answerOf(file), path: file.name }));
    });
    dialog.show();
  }

  /** Updates links from what the host has, or from files that the person chooses now. */
  updateReferences(links: readonly kwe_CExternalReference[], isFromDlg = false): void {
    const start = (): void => {
      this.isFromDlg = isFromDlg;
      this.api?.kwe_updateExternalReferences(links);
    };
    if (this.host.canRequestReferenceData) start();
    else
      chooseFiles(
        workbooks,
        (files) => {
          // Stored before the start, since the engine's request for sources looks here first.
          this.chosen = files;
          start();
        },
        links.length > 1,
      );
  }

  /** Asks the host to open the source of a link, in a window that is there by then: browsers allow one within a press alone. */
  openLink(link: kwe_CExternalReference | undefined): void {
    const source = link && this.api?.kwe_openExternalReference(link);
    if (!source) return;
    const { link: web, path } = c_oKweExternalReferenceType;
    const type = source.kwe_getType();
    const data = source.kwe_getData();
    const what =
      type === web
        ? { link: data }
        : type === path
          ? { path: data }
          : { referenceData: data, path: source.kwe_getPath() };
    // The time makes the name a new one, so an earlier window is not reused. The host gets the
    // same name and can load the document into that window.
    const windowName = `wname-${Date.now()}`;
    window.open('', windowName);
    Gateway.requestOpen({ ...what, windowName });
  }

  protected dialogTexts(): Pick<ExternalLinksOptions, 'texts'> {
    return {};
  }

  /** What the person is asked when a document with links opens. */
  protected question(): string {
    return this.api?.kwe_getUpdateLinks() ? t.warnUpdateExternalAutoupdate : t.warnUpdateExternalData;
  }

  protected onNeedUpdateExternalReferenceOnOpen(): void {
    const { api } = this;
    if (!api) return;
    // Read once, so that the captions and the callback agree: 'cancel' turns automatic updates off
    // only if they were on when the question was shown.
    const isAutomatic = api.kwe_getUpdateLinks();
    warning({
      maxwidth: 500,
      msg: this.question(),
      buttons: [
        { value: 'ok', caption: isAutomatic ? t.textContinue : t.textUpdate },
        { value: 'cancel', caption: isAutomatic ? t.textTurnOff : t.textDontUpdate },
      ],
      primary: 'ok',
      callback: (result) => {
        // Collected when the person answers, not when the question appears. If no link can be
        // updated, nothing starts and no file is asked for.
        const links = api.kwe_getExternalReferences().filter((link) => link.kwe_canUpdate());
        if (result === 'ok' && links.length > 0) this.updateReferences(links);
        if (isAutomatic && result === 'cancel') api.kwe_setUpdateLinks?.(false);
        NotificationCenter.trigger('edit:complete');
      },
    });
  }

  /** Whoever types several such formulas hears of it once. */
  private onNeedUpdateExternalReference(): void {
    // An open dialog leaves the flag unset, so a formula typed after it closes is still told of.
    if (this.isUnknownTold || this.externalLinksDlg) return;
    this.isUnknownTold = true;
    // The formula is still on its way into the cell.
    setTimeout(() =>
      warning({
        msg: t.warnUnknown,
        buttons: [
          { value: 'ok', caption: t.textLinks },
          { value: 'cancel', caption: t.textLater },
        ],
        primary: 'ok',
        callback: (result) => {
          if (result === 'ok') void this.onExternalLinks();
          else NotificationCenter.trigger('edit:complete');
        },
      }),
    );
  }

  protected onStartUpdateExternalReference(isUpdating: boolean): void {
    this.isUpdating = isUpdating;
    if (!isUpdating) this.isUnknownTold = false;
    this.externalLinksDlg?.setIsUpdating(isUpdating);
    NotificationCenter.trigger('data:updating', isUpdating);
  }

  // One link after the other: answers carry no name

  protected onUpdateExternalReference(links: readonly kwe_CExternalReference[], callback: Answers): void {
    // A copy, because the queue is emptied by `shift`. With no links at all, the callback gets an
    // empty list at once.
    this.queue = [...links];
    this.answers = [];
    this.failures = [];
    this.callback = callback;
    this.requestReferenceData();
  }

  /**
   * Takes the next link and finds its answer; `setReferenceData` stores that and calls back here.
   * For links A and B this method runs three times: for A, for B, and to hand over both answers.
   */
  private requestReferenceData(): void {
    const { chosen, callback, prepared } = this;
    this.current = this.queue.shift() ?? null;
    if (!this.current) {
      // Reset before the call, so that an update which the callback starts at once does not lose
      // its own callback or files.
      this.callback = null;
      this.chosen = [];
      callback?.(this.answers);
      return;
    }
    if (prepared) {
      // Cleared first, because `setReferenceData` comes straight back here and the next link would
      // get the same source.
      this.prepared = null;
      this.setReferenceData(prepared);
      return;
    }
    if (chosen.length > 0 || !this.host.canRequestReferenceData) {
      const name = nameOf(this.current.kwe_getSource());
      // A single file is meant for a single link, whatever its name.
      const isOnly = chosen.length === 1 && this.answers.length + this.queue.length === 0;
      // With one link and one file, answers and queue are both empty (0 + 0), so the file is taken
      // under any name. With two links the sum is 1 for each of them, and only a matching name
      // counts.
      const file = isOnly ? chosen[0] : chosen.find((one) => one.name.toLowerCase() === name);
      this.setReferenceData(file ? answerOf(file) : { error: t.errorNotChosen });
      return;
    }
    const [path, link] = [this.current.kwe_getPath(), this.current.kwe_getLink()];
    const isOfPortal = this.current.kwe_getType() === c_oKweExternalReferenceType.referenceData;
    Gateway.requestReferenceData({
      ...(isOfPortal && { referenceData: this.current.kwe_getData() }),
      ...(path && { path }),
      ...(link && { link }),
    });
    // A silent host counts as a failure for this link alone; the queue then moves on to the next.
    this.timer = setTimeout(() => this.setReferenceData({ error: t.errorSilent }), patience);
  }

  setReferenceData(answer: Answer): void {
    const { current } = this;
    if (!current) return;
    // Has to come before the next request, which sets a timer of its own in the same field.
    clearTimeout(this.timer);
    // Without an error the link is marked as up to date already now; if the engine later reports a
    // failure, `tellOfFailure` overwrites that.
    this.tell(current, answer.error ?? '');
    this.answers.push(answer);
    this.requestReferenceData();
  }

  /** Another source for the link that somebody changes: its values come at once. */
  setReferenceSource(answer: Answer): void {
    const link = this.externalSource;
    // Forgotten whatever the answer is, so a second answer changes nothing until a link is picked
    // again.
    this.externalSource = null;
    const changed = link && !answer.error ? this.api?.kwe_changeExternalReference(link, answer) : null;
    if (!changed || !answer.url) return;
    this.prepared = { url: answer.url, ...(answer.fileType && { fileType: answer.fileType }) };
    this.isFromDlg = true;
    // Only the changed link is passed, for `prepared` serves just the first link of the queue.
    this.api?.kwe_updateExternalReferences([changed], true);
  }

  protected tellOfFailure(link: kwe_CExternalReference, missing: readonly string[] = []): void {
    // Missing sheets 'Jan' and 'Feb' end the text with ': Jan, Feb'; an empty list means that the
    // file itself could not be read.
    this.tell(link, missing.length > 0 ? `${t.errorSheets}: ${missing.join(', ')}` : t.errorUnreadable);
  }

  protected tell(link: kwe_CExternalReference, error: string): void {
    const source = link.kwe_getSource().replaceAll('%20', ' ');
    const status = error || t.textOk;
    this.linkStatus.set(link.kwe_getId(), status);
    if (this.externalLinksDlg) this.externalLinksDlg.setLinkStatus(link.kwe_getId(), status);
    else if (error && !this.isFromDlg) {
      // The list grows during an update and is shown whole each time: after a second failure the
      // message has two lines, the first one included.
      this.failures.push(error + (source && ` (${source})`));
      NotificationCenter.trigger('showmessage', { msg: this.failures.join('\n') });
    }
  }
}
