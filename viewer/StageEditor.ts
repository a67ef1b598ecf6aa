import type { DocEditorConfig } from '#ombrel/apps/api/documents/config.ts';
import type { DocEditor } from '#ombrel/apps/api/documents/DocEditor.ts';
import { watchArrivals } from '#pravik/common/api/watchArrivals.ts';
import { c_oKweError } from '#pravik/common/base/codes/editorNotices.ts';
import type { DocumentType } from '#pravik/common/base/codes/fileFormats.ts';
import type { NamedFace } from '#pravik/common/fonts/types.ts';
import type { EditorWindow } from './editor-frame.ts';
import { notLoaded } from './errors.ts';
import { targetOrigin } from './host.ts';
import { ownLanguage } from './ownWords.ts';
import type { HostPlugins } from './plugins.ts';
import { canBeShared } from './session/index.ts';
import type { SessionOffer } from './session/Session.ts';
import { embedded, type OpenDocument, USER_ID, type Waiter, whileWanted } from './state.ts';

/** What a host does for the person beside opening and saving. */
export interface HostOffers {
  readonly createNew?: boolean;
  readonly keepCopies?: boolean;
  /** What the person is to do with the document; without it, the document tells. */
  readonly mode?: OpeningMode | undefined;
  /** The host takes the document when it is filled in. */
  readonly canSubmit?: boolean;
  /** The host has the workbooks that formulas read. */
  readonly linkedFiles?: boolean;
  /** It opens the workbooks that a document is linked to. */
  readonly opensDocuments?: boolean;
  readonly plugins?: HostPlugins | undefined;
  /** Scripts of documents may run, once the person wants them to. */
  readonly macros?: boolean;
  /** The host has settings for who may do what with the document. */
  readonly canShare?: boolean;
  /** It gives documents other names, closes them, and shows their versions itself, when the person asks for that. */
  readonly canRename?: boolean;
  readonly canClose?: boolean;
  readonly showsVersions?: boolean;
  /** It knows whom comments can mention, and tells them. */
  readonly knowsPeople?: boolean;
  /** Why nobody can change the document now. */
  readonly reason?: string | undefined;
  /** Nothing stands around the document but what reading it needs. */
  readonly isBare?: boolean;
  /** Others have the document open, too. */
  readonly session?: SessionOffer | undefined;
}

export const openingModes = ['edit', 'fill', 'view'] as const;
export type OpeningMode = (typeof openingModes)[number];

/**
 * How long an editor that does not speak yet may get nothing of its page. Laying out a long document comes after that and
 * has no limit.
 */
const editorStartMs = 60_000;
/** The same for one whose scripts have run in vain: its page is loaded anew, and then given up. */
const deadStartMs = 4000;
/** The same without a network, once its page is there: what else it needs is on this device or cannot come. */
const offlineStartMs = 8000;
/** A page that gets no further loads itself anew, which may help once. */
const mostLoads = 2;

/** Whether a frame shows a page of its own rather than what a browser or a server says of one that is missing. */
function isPageThere(frame: HTMLIFrameElement): boolean {
  // The browser's own page belongs to nobody.
  if (!frame.contentDocument) return false;
  const [page] = frame.contentWindow?.performance.getEntriesByType('navigation') ?? [];
  const status = (page as PerformanceNavigationTiming | undefined)?.responseStatus ?? 0;
  return status < 400;
}

/**
 * What an unseen page gives the focus to would get what the person types into the shown one. That the frame is inert keeps only
 * people from it, not its own scripts.
 */
function keepFocusOut({ contentDocument, inert, style }: HTMLIFrameElement): void {
  // A page that has only begun to load has no element yet.
  const root: Element | null | undefined = contentDocument?.documentElement;
  root?.toggleAttribute('inert', inert && style.visibility === 'hidden');
}

/** An editor in the stage. It starts without a document, unseen and without the focus, and gets one when that is read. */
export class StageEditor {
  readonly editor: DocEditor;
  /** It could not start, or could not open its document. */
  hasFailed = false;
  private readonly opened: Promise<void>;
  /** Its document can be worked with. */
  readonly onOpened: () => void;
  private readonly started: Promise<void>;
  /** Takes the answer to a question that is asked before there is a document. */
  private answer: ((data: unknown) => void) | null = null;
  private stopWatch: () => void = () => undefined;
  private readonly placeholder = document.createElement('div');

  /** Without a type it is told that later by `become`. */
  constructor(
    private docType: DocumentType | null,
    events: DocEditorConfig['events'],
    onStarted = (): void => {},
    stage = document.getElementById('stage'),
    readonly opensPdf = false,
  ) {
    let waiter!: Waiter<void>;
    this.opened = new Promise((resolve, reject) => {
      waiter = { resolve, reject };
    });
    this.onOpened = () => waiter.resolve();
    // There may be no document yet that this would matter to.
    this.opened.catch(() => {
      this.hasFailed = true;
    });
    let setStarted = (): void => {};
    this.started = new Promise((resolve) => {
      setStarted = resolve;
    });
    const giveUp = (): void => {
      this.stopWatch();
      waiter.reject(notLoaded());
    };
    const page = (): Window | null => this.editor.frame?.contentWindow ?? null;
    let hasReloaded = false;
    const onStuck = (isDead: boolean): void => {
      if (!isDead || hasReloaded || !navigator.onLine) {
        giveUp();
        return;
      }
      // What got lost on its way may come now.
      hasReloaded = true;
      timer = setTimeout(giveUp, editorStartMs);
      page()?.location.reload();
    };
    const watch = (): void => {
      this.stopWatch = watchArrivals(page, editorStartMs, onStuck, deadStartMs);
    };
    watch();
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isRunning = false;
    this.placeholder.id = `${stage?.id}-${docType ?? 'first'}`;
    stage?.append(this.placeholder);
    this.editor = new window.VeriZIR.DocEditor(this.placeholder.id, {
      documentType: docType ?? 'word',
      isUndecided: docType === null,
      opensPdf,
      // The host may speak only later.
      get parentOrigin() {
        return targetOrigin();
      },
      editorConfig: {
        mode: 'edit',
        lang: ownLanguage(),
        canCoAuthoring: false,
        // A host opens and closes documents itself.
        canRequestClose: !embedded,
        canRequestOpenFile: !embedded,
      },
      events: {
        ...events,
        onAppReady: () => {
          isRunning = true;
          this.stopWatch();
          clearTimeout(timer);
          setStarted();
          onStarted();
        },
        onInternalMessage: ({ data }) => this.answer?.((data as { data?: unknown } | null)?.data),
        onDocumentReady: this.onOpened,
        onError: ({ data }) => {
          const { errorCode, errorDescription: text } = (data ?? {}) as Record<string, unknown>;
          const error = new Error(typeof text === 'string' && text ? text : 'The document could not be opened.');
          waiter.reject(errorCode === c_oKweError.ID.NotLoaded ? notLoaded(error) : error);
        },
      },
    });
    const { frame } = this.editor;
    if (!frame) return;
    this.show(false);
    let loads = 0;
    frame.addEventListener('load', async () => {
      loads++;
      keepFocusOut(frame);
      clearTimeout(timer);
      if (!isPageThere(frame) || (!isRunning && loads > mostLoads)) giveUp();
      else if (!isRunning && !navigator.onLine) {
        // It needs nothing more before somebody knows what it opens.
        await frame.decision;
        timer = setTimeout(giveUp, offlineStartMs);
      } else if (!isRunning && hasReloaded) watch();
    });
  }

  /** Tells an editor without a type what it will open. */
  become(docType: DocumentType): void {
    this.docType = docType;
    this.editor.become(docType);
  }

  remove(): void {
    this.stopWatch();
    this.editor.destroyEditor();
    document.getElementById(this.placeholder.id)?.remove();
  }

  /**
   * A document is on its way to it. All elements of a page get new styles when it is no longer inert: there is time for that
   * now.
   */
  expectDocument(): void {
    const { frame } = this.editor;
    if (!frame) return;
    frame.inert = false;
    keepFocusOut(frame);
  }

  show(isShown: boolean): void {
    const { frame } = this.editor;
    if (!frame) return;
    frame.inert = !isShown;
    frame.style.visibility = isShown ? '' : 'hidden';
    keepFocusOut(frame);
  }

  /** The document can be seen while it is held, but nobody can do anything in it. */
  hold(isHeld: boolean): void {
    const { frame } = this.editor;
    if (!frame || frame.inert === isHeld) return;
    if (isHeld) this.hadFocus = document.activeElement === frame;
    frame.inert = isHeld;
    frame.contentWindow?.[isHeld ? 'addEventListener' : 'removeEventListener']('focus', this.refuseKeys, true);
    // The keys would still go to where they went before.
    if (isHeld) frame.blur();
    else if (this.hadFocus) frame.focus();
  }
  /** The menu whose command has begun something over the document gives it the keys back. */
  private readonly refuseKeys = (): void => this.editor.frame?.blur();
  private hadFocus = false;

  /**
   * Asks the person with a dialog of the editor, which has no document yet. Rejects where the editor can't start, and once
   * nobody wants the answer: the next document finds the editor without the dialog.
   */
  async ask(question: string, data: unknown, signal: AbortSignal): Promise<unknown> {
    await whileWanted(Promise.race([this.started, this.opened]), signal);
    this.show(true);
    const answer = new Promise((resolve) => {
      this.answer = resolve;
      this.editor.serviceCommand(question, data);
    });
    try {
      return await whileWanted(answer, signal);
    } finally {
      if (signal.aborted) this.editor.serviceCommand('text:drop', null);
      this.answer = null;
      this.show(false);
    }
  }

  private get api(): EditorWindow['editor'] {
    const { frame } = this.editor;
    // The browser's own error page belongs to nobody.
    return frame?.contentDocument ? (frame.contentWindow as EditorWindow).editor : undefined;
  }

  private expected: readonly NamedFace[] = [];
  /** Has fonts come that the document will need. An editor that still starts hears of them with the document. */
  expectFonts(faces: readonly NamedFace[]): void {
    this.expected = faces;
    this.api?.kwe_expectFonts?.(faces);
  }

  /** Whether it costs nothing while it waits but the memory that it has. */
  get isAtRest(): boolean {
    return this.api?.hasRehearsed === true;
  }

  /** Gives the editor its document; resolves once that is on the screen, or would be, if it were shown. */
  open(
    doc: Pick<OpenDocument, 'binUrl' | 'name' | 'ext' | 'onlyFor'> & { pictures?: Readonly<Record<string, string>> },
    user = '',
    {
      createNew = false,
      keepCopies = false,
      mode,
      canSubmit = false,
      linkedFiles = false,
      opensDocuments = false,
      plugins,
      macros = true,
      canShare = false,
      canRename = false,
      canClose = false,
      showsVersions = false,
      knowsPeople = false,
      isBare = false,
      session: offered,
    }: HostOffers = {},
    isShown = true,
  ): Promise<void> {
    if (isShown) this.show(true);
    const document = {
      url: doc.binUrl,
      title: doc.name,
      fileType: doc.ext,
      key: crypto.getRandomValues(new Uint32Array(4)).join('-'),
      permissions: { edit: doc.onlyFor === undefined, download: true, print: true },
      ...(doc.pictures && { pictures: doc.pictures }),
      fonts: this.expected,
    };
    const session = canBeShared(doc) ? offered : undefined;
    // What can't be shared is only read together.
    const rights = offered && !session ? 'view' : session?.rights;
    // Only texts and PDF files have forms.
    const hasNoForms = mode === 'fill' && this.docType !== 'word';
    this.editor.openDocument(document, {
      // Whoever opens a file alone is told apart from its other authors by name.
      user: session ? { id: session.user.id, name: session.user.name } : { id: user || USER_ID, name: user },
      canCoAuthoring: session !== undefined,
      session: session && {
        member: session.member,
        chat: session.hasChat,
        versions: session.hasVersions,
      },
      rights,
      canRequestCreateNew: createNew,
      canRequestSaveAs: keepCopies,
      mode: hasNoForms || [mode, rights, doc.onlyFor].includes('view') ? 'view' : 'edit',
      purpose: doc.onlyFor ?? mode,
      canSubmit,
      canRequestReferenceData: linkedFiles,
      canRequestReferenceSource: linkedFiles,
      canRequestOpen: opensDocuments,
      canRequestSharingSettings: canShare,
      canRename,
      canRequestHistory: showsVersions,
      canRequestUsers: knowsPeople,
      canRequestSendNotify: knowsPeople,
      canRequestClose: canClose || !embedded,
      plugins,
      macros,
      ...(isBare && { customization: { layout: { header: false, leftMenu: false, rightMenu: false } } }),
    });
    return this.opened;
  }
}
