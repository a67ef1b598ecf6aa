import { c_oKweAsyncAction, c_oKweAsyncActionType, c_oKweError } from '#pravik/common/base/codes/editorNotices.ts';
import { addMethods, type MethodsIn } from '#pravik/common/base/methods.ts';
import type { NamedFace } from '#pravik/common/fonts/types.ts';
import { afterPaint } from '#pravik/common/view/frames.ts';
import { error as showError } from '../../lib/component/messageBoxes.ts';
import { ModalWindow } from '../../lib/component/modalMask.ts';
import { LateNotice, quietNotice } from '../../lib/component/quietNotice.ts';
import { followCulture } from '../../lib/controller/culture.ts';
import { Desktop, type DesktopConfig } from '../../lib/controller/Desktop.ts';
import { lookThroughMask, removeMask } from '../../lib/controller/earlyInput.ts';
import { HintManager } from '../../lib/controller/HintManager.ts';
import { LaunchController } from '../../lib/controller/LaunchController.ts';
import { type LayoutConfig, LayoutManager } from '../../lib/controller/LayoutManager.ts';
import { printAddress } from '../../lib/controller/printAddress.ts';
import { showSaving } from '../../lib/controller/saving.ts';
import { followScreenReader } from '../../lib/controller/screenReader.ts';
import { Themes } from '../../lib/controller/Themes.ts';
import { Controller } from '../../lib/core/Controller.ts';
import { type FrameApi, prepareEditorApi } from '../../lib/core/engine.ts';
import { Gateway } from '../../lib/core/Gateway.ts';
import { NotificationCenter } from '../../lib/core/NotificationCenter.ts';
import { chartRefusal } from '../../lib/util/chartRefusals.ts';
import { FeaturesManager } from '../../lib/util/FeaturesManager.ts';
import { InternalSettings } from '../../lib/util/InternalSettings.ts';
import { applyCustomizationPlugins } from '../../lib/util/page.ts';
import { strings } from '../../lib/util/strings.ts';
import type { Licensee } from '../../lib/view/About.ts';
import type { Branding } from '../../lib/view/header/logo.ts';
import { type EngineUser, setup } from '../setup.ts';
import { mainGalleries } from './main/galleries.ts';
import { type HostPictures, mainHostRequests } from './main/hostRequests.ts';
import { mainLeaving } from './main/leaving.ts';
import { LoadingDocument, mainNotices, type UserChange } from './main/notices.ts';
import { mainTexts } from './main/texts.ts';

declare module '../../lib/core/Application.ts' {
  interface ApplicationControllers {
    Main: Main;
  }
}

/** What keeps nobody from going on. */
const quietRefusals: Readonly<Record<number, keyof typeof mainTexts>> = {
  [c_oKweError.ID.TextFormWrongFormat]: 'errorFormFormat',
  [c_oKweError.ID.FormTextCut]: 'warnFormTextCut',
  [c_oKweError.ID.FormUnchecked]: 'errorFormUnchecked',
  [c_oKweError.ID.PlaceGone]: 'errorPlaceGone',
  [c_oKweError.ID.LockedControl]: 'errorLocked',
  [c_oKweError.ID.PictureStaysBehind]: 'errorPictureAddress',
  [c_oKweError.ID.SlidesLeft]: 'warnSlidesLeft',
  [c_oKweError.ID.NotTracked]: 'warnNotTracked',
  [c_oKweError.ID.NumberGone]: 'warnNumberGone',
  [c_oKweError.ID.NumberElsewhere]: 'warnNumberElsewhere',
  [c_oKweError.ID.TypedNumberOld]: 'warnTypedNumberOld',
  [c_oKweError.ID.FieldsShared]: 'warnFieldsShared',
  [c_oKweError.ID.FieldsLeft]: 'warnFieldsLeft',
  [c_oKweError.ID.ContentsOld]: 'warnContentsOld',
  [c_oKweError.ID.ReferencesOld]: 'warnReferencesOld',
  [c_oKweError.ID.NoRecipients]: 'warnNoRecipients',
  [c_oKweError.ID.AnimationsLeft]: 'warnAnimationsLeft',
  [c_oKweError.ID.SlideLinksGone]: 'warnSlideLinksGone',
  [c_oKweError.ID.ReferencesLost]: 'warnReferencesLost',
  [c_oKweError.ID.OtherPaper]: 'warnOtherPaper',
  [c_oKweError.ID.AlternativeTextGone]: 'warnAlternativeTextGone',
  [c_oKweError.ID.ShapesLeft]: 'warnShapesLeft',
};

/** What is found out long after somebody asked for it: a message that takes the keys would swallow what is typed by then. */
const lateRefusals: readonly number[] = [
  c_oKweError.ID.AmountGone,
  c_oKweError.ID.CodeGone,
  c_oKweError.ID.CoveredUnseen,
  c_oKweError.ID.CurrenciesInTotal,
  c_oKweError.ID.DayGone,
  c_oKweError.ID.FrmlCycle,
  c_oKweError.ID.FrmlDisordered,
  c_oKweError.ID.FrmlElsewhere,
  c_oKweError.ID.FrmlEndless,
  c_oKweError.ID.FrmlFillingGone,
  c_oKweError.ID.FrmlGrown,
  c_oKweError.ID.FrmlLeft,
  c_oKweError.ID.FrmlMiscounting,
  c_oKweError.ID.FrmlReplaced,
  c_oKweError.ID.FrmlSheetGone,
  c_oKweError.ID.FrmlShort,
  c_oKweError.ID.FrmlStrayed,
  c_oKweError.ID.FrmlSpanTorn,
  c_oKweError.ID.FrmlWaiting,
  c_oKweError.ID.NumberAsText,
  c_oKweError.ID.ResultGone,
  c_oKweError.ID.RulesLeft,
  c_oKweError.ID.TextsInTotal,
  c_oKweError.ID.ThousandGone,
  c_oKweError.ID.ValuesLeft,
  c_oKweError.ID.ZerosGone,
];

/** How the page says that it is busy. A cursor of the whole page takes time for each of its parts, twice in every opening. */
const busyClass = (action: number): string => (action === c_oKweAsyncAction.Open ? 'opening' : 'busy');

/** What the embedder says of the editor. */
export interface EditorConfiguration extends Omit<DesktopConfig, 'customization'> {
  mode?: string;
  lang?: string;
  /** Where numbers and dates are written as the person does, where that isn't the language of the interface. */
  region?: string | number;
  location?: string;
  user?: { id?: string; name?: string };
  canUpdateVersion?: boolean;
  /** The page around the editor closes documents, and opens others. */
  canRequestClose?: boolean;
  canRequestOpenFile?: boolean;
  /** It shows the versions of the document itself. */
  canRequestHistory?: boolean;
  /** The host keeps copies, or has a page for that; the same for new documents. */
  canRequestSaveAs?: boolean;
  saveAsUrl?: string;
  canRequestCreateNew?: boolean;
  /** The host has pictures for the document. */
  canRequestInsertImage?: boolean;
  /** The host has other documents to compare with, chooses one itself, or has a page for that. */
  canRequestSelectDocument?: boolean;
  canRequestCompareFile?: boolean;
  fileChoiceUrl?: string;
  /** The host renames documents, and has settings for who may do what with them, or a page for that. */
  canRename?: boolean;
  canRequestSharingSettings?: boolean;
  /** The host knows people whom comments can mention, and tells them. */
  canRequestUsers?: boolean;
  canRequestSendNotify?: boolean;
  /** Where the person is led in the document: links in notices about comments hold it. */
  actionLink?: { action?: { type?: string; data?: string } };
  sharingSettingsUrl?: string;
  /** The most characters of changes that the host's server takes at once. */
  maxChangesSize?: number;
  wopi?: { FileNameMaxLength?: number };
  customization?: DesktopConfig['customization'] &
    Branding & {
      /** The folder that the document came from. The page around the editor may close the document instead. */
      goback?: { url?: string; blank?: boolean; requestClose?: boolean };
      leftMenu?: boolean;
      /** Without it, changes wait for somebody to save them. */
      autosave?: boolean;
      /** Who runs the editor: the file menu says so. */
      licensee?: Licensee;
      /** The publisher's pages: that of the project, and one with help for whoever has none here. */
      projectUrl?: string;
      helpCenterUrl?: string;
      /** The title bar has a row of its own; a compact one stands beside the tabs of the toolbar. */
      twoLevelHeader?: boolean;
      compactHeader?: boolean;
      anonymous?: { request?: boolean };
      /** Who is mentioned may be given access to the document. */
      mentionShare?: boolean;
      compatibleFeatures?: boolean;
      features?: Record<string, unknown>;
      layout?: LayoutConfig;
      /** Scripts that change the editor, and other origins that may give them. */
      customScripts?: readonly string[];
      trustedScriptOrigins?: readonly string[];
    };
}

/** What the embedder says of the document. */
export interface DocumentRecord {
  url?: string;
  title?: string;
  key?: string;
  fileType?: string;
  permissions?: Record<string, unknown>;
  pictures?: Record<string, string>;
  /** Those that it needs first. */
  fonts?: readonly NamedFace[];
  /** Whether it is a favourite; absent where favourites are not kept. */
  info?: { favorite?: boolean; sharingSettings?: unknown };
}

/** Controls in which something is dragged to edit it, not to carry it away. */
const ownDrags = '.combobox, .dropdown-menu, .input-field, .spinner, .textarea-field, .ribtab, .combo-dataview';

/** How far the engine is with the fonts and pictures of a document. */
export interface LoadingProgress {
  kwe_getCurrentFont(): number;
  kwe_getCurrentImage(): number;
  kwe_getFontsCount(): number;
  kwe_getImagesCount(): number;
}

interface AppOptions {
  user: { id: string; guest: boolean };
  canRenameAnonymous: boolean;
  /** The host speaks the protocol of online file stores. */
  wopi: boolean;
}

/** What of the frame rests while nobody may change the document. */
export interface DisabledParts {
  /** People still write comments, if they may. */
  leavesComments?: boolean;
  review?: boolean;
  header?: { docmode?: boolean };
}

type DocumentMode = 'edit' | 'review' | 'view';

const isEngineUser = (controller: Controller | undefined): controller is EngineUser =>
  controller !== undefined && 'setApi' in controller;

/** A large photo takes its time. */
const latePicture = new LateNotice(() => `${mainTexts.textPictureComes}…`);
const latePaste = new LateNotice(() => `${mainTexts.textPasting}…`);

const groups = [mainGalleries, mainHostRequests, mainLeaving, mainNotices] as const;
export interface Main extends MethodsIn<typeof groups> {}

/** Who writes in a host's page around the viewer, while a document opens there, keeps the keys. */
function isFocusOutside(): boolean {
  const { parent, top } = window;
  if (parent === top) return false;
  try {
    return !parent.document.hasFocus();
  } catch {
    // The page of another server does not tell.
    return false;
  }
}

/**
 * Whether the document gets the focus without being pressed. On a phone that would bring up the keyboard, which nobody asked
 * for.
 */
const takesKeys = (): boolean => !matchMedia('(pointer: coarse)').matches && !isFocusOutside();

/** The spine of an editor: it holds the engine, the options and the open document. */
export class Main extends Controller {
  override collections = ['ShapeGroups', 'EquationGroups', 'Common.Collections.TextArt'];
  api: FrameApi | null = null;
  editorConfig: EditorConfiguration = {};
  document: DocumentRecord = {};
  appOptions: AppOptions = { user: { id: '', guest: false }, canRenameAnonymous: false, wopi: false };
  readonly _state = {
    isDocModified: false,
    lostEditingRights: false,
    fastCoauth: false,
    /** Others leave this person nothing but comments. */
    isCommenting: false,
    usersCount: 1,
    timerCaption: undefined as ReturnType<typeof setTimeout> | undefined,
    unloadTimer: 0,
  };
  loadMask: { setTitle(text: string): void } | null = null;
  needToUpdateVersion = false;
  _renameDialog: { close(): void } | null = null;
  _isDocReady = false;
  /** Made while the embedder prepares the document. */
  #engine: Promise<FrameApi> | null = null;
  /** The message of why something didn't work. */
  #refusal: ReturnType<typeof showError> | null = null;
  /** Ends the notice that references lead to what was removed. */
  #endLost: (() => void) | null = null;

  get hasTrackedChanges(): boolean {
    return setup.canReview === true;
  }

  override onLaunch(): void {
    NotificationCenter.on('uitheme:changed', () => this.api?.Resize());
    NotificationCenter.on('edit:complete', () => this.onEditComplete());
    this.#takeKeysByTab();
    NotificationCenter.on({
      'storage:image-load': (kind: string) => this.openImageFromStorage(kind),
      'doc:mode-apply': (mode: DocumentMode, isChosen: boolean) => this.applyDocMode(mode, isChosen),
      'editing:disable': (isDisabled: boolean, parts: DisabledParts, source: string) =>
        this.disableEditing(isDisabled, source, parts),
      showmessage: ({ msg }: { msg: string }, { timeout }: { timeout?: number } = {}) => this.notice(msg, timeout),
    });
    Gateway.on('init', this.loadConfig, this);
    Gateway.on('opendocument', this.loadDocument, this);
    Gateway.on({
      processrightschange: (data?: { enabled?: boolean; message?: string }) => this.onProcessRightsChange(data),
      requestclose: () => this.onRequestClose(),
      insertplaintext: (text: string) => this.insertPlainText(text),
      insertimage: (pictures: HostPictures) => this.insertImage(pictures),
    });
    Gateway.on('documentservermessage', (message: unknown) => this.api?.kwe_onServerMessage(message));
    const commands = {
      save: 'kwe_Save',
      print: 'kwe_Print',
      'quick-print': 'kwe_Print',
      undo: 'Undo',
      redo: 'Redo',
    } as const;
    const runs = Object.entries(commands).map(([name, method]) => [name, () => this.api?.[method]()] as const);
    this.addListeners({ 'Common.Views.Header': Object.fromEntries(runs) });
    const shortcuts = this.getApplication().getController('Common.Controllers.Shortcuts');
    // The engine answers keys while the document has the focus; these also work from the rest of the page.
    shortcuts?.onAction('Save', () => this.api?.kwe_Save());
    for (const [name, method] of [['EditUndo', 'Undo'] as const, ['EditRedo', 'Redo'] as const])
      shortcuts?.onAction(name, () => !ModalWindow.isVisible() && this.api?.[method](), true);
    // How pages come out is worth a look before they are printed.
    shortcuts?.onAction('PrintPreviewAndPrint', () => NotificationCenter.trigger('file:print'));
    shortcuts?.onAction('ZoomIn', () => this.api?.zoomIn());
    shortcuts?.onAction('ZoomOut', () => this.api?.zoomOut());
    shortcuts?.onAction('ZoomNormal', () => this.api?.zoom(100));
    window.addEventListener('beforeunload', (event) => {
      if (this.onBeforeUnload()) event.preventDefault();
    });
    document.addEventListener('dragstart', (event) => {
      if (event.target instanceof Element && event.target.closest(ownDrags)) event.preventDefault();
    });
    this.#engine = prepareEditorApi(setup.loadEngine(), 'editor_sdk');
    Gateway.appReady();
  }

  loadConfig({ config }: { config?: EditorConfiguration }): void {
    this.editorConfig = config ?? {};
    const { mode, customization } = this.editorConfig;
    FeaturesManager.init(customization?.features);
    LayoutManager.init({ ...(customization?.leftMenu === false && { leftMenu: false }), ...customization?.layout });
    void this.loadDefaultMetricSettings();
    const { canRequestInsertImage, canRequestSelectDocument, fileChoiceUrl } = this.editorConfig;
    InternalSettings.set('has-host-pictures', canRequestInsertImage === true || Boolean(fileChoiceUrl));
    InternalSettings.set('has-host-files', canRequestSelectDocument === true);
    InternalSettings.set('url-project-page', customization?.projectUrl);
    InternalSettings.set('url-help-center', customization?.helpCenterUrl);
    Desktop.init({ ...this.editorConfig, isEdit: mode !== 'view' });
    this.appOptions = {
      user: { id: this.editorConfig.user?.id ?? '', guest: !this.editorConfig.user?.name },
      canRenameAnonymous: this.editorConfig.customization?.anonymous?.request !== false,
      wopi: Boolean(this.editorConfig.wopi),
    };
    applyCustomizationPlugins(customization?.customScripts, customization?.trustedScriptOrigins);
    const application = this.getApplication();
    const isEdit = mode !== 'view';
    const viewport = application.getController('Viewport');
    const { canStartOver = false, canReview = false } = setup;
    const { canRequestSharingSettings, sharingSettingsUrl } = this.editorConfig;
    const canShare = canRequestSharingSettings === true || Boolean(sharingSettingsUrl);
    application.getController('Host')?.setConfig(this.editorConfig);
    const isPDFEdit = setup.savedFormat === 'pdf';
    const header = { isEdit, isPDFEdit, canPrint: true, canStartOver, canReview, canRequestSharingSettings: canShare };
    const isDesktopApp = Desktop.isActive();
    viewport?.header.setConfig({ ...header, isDesktopApp, canQuickPrint: isDesktopApp });
    if (viewport) Desktop.setTitleBar(viewport.header);
    if (viewport && customization) {
      const { twoLevelHeader = true, compactHeader = false } = customization;
      viewport.appConfig = { customization, twoLevelHeader, compactHeader };
    }
    viewport?.setMode({ isEdit });
    const { url, requestClose } = customization?.goback ?? {};
    application.getController('LeftMenu')?.setMode({
      ...this.editorConfig,
      isEdit,
      canGoBack: Boolean(url || (requestClose && this.editorConfig.canRequestClose)),
      isDesktopApp,
      isOffline: Desktop.isOffline(),
    });
  }

  async loadDocument({ doc }: { doc?: DocumentRecord }): Promise<void> {
    this.document = doc ?? {};
    this.getApplication().getController('Viewport')?.header.setDocumentCaption(this.document.title);
    this.getApplication().getController('Host')?.setDocument(this.document);
    const canDownload = this.document.permissions?.['download'] !== false;
    this.getApplication().getController('LeftMenu')?.setMode({ canDownload });
    this.showLoadingText(`${mainTexts.textLoadingDocument}…`);
    try {
      this.openDocument(await this.#engine!);
    } catch (error) {
      console.error(error);
      this.onError(c_oKweError.ID.NotLoaded);
    }
  }

  private openDocument(api: FrameApi): void {
    this.api = api;
    HintManager.init(api);
    LaunchController.init(api);
    followScreenReader(api);
    const application = this.getApplication();
    for (const controller of Object.values(application.controllers))
      if (controller !== this && isEngineUser(controller)) controller.setApi(api);
    const { url = '', title = '', key = '', fileType = '', permissions = {}, pictures, fonts = [] } = this.document;
    const { mode, user } = this.editorConfig;
    api.kwe_registerCallback('kwe_onFirstPagesShown', () => lookThroughMask(takesKeys()));
    api.kwe_registerCallback('kwe_onDocumentContentReady', () => this.onDocumentContentReady());
    api.kwe_registerCallback('kwe_onDocumentModifiedChanged', () => this.updateWindowTitle());
    api.kwe_registerCallback('kwe_onOpenDocumentProgress', (progress: LoadingProgress) =>
      this.onOpenDocument(progress),
    );
    api.kwe_registerCallback('kwe_onDocumentUpdateVersion', (callback?: () => void) => this.onUpdateVersion(callback));
    api.kwe_registerCallback('kwe_onConnectionStateChanged', (change: UserChange) => this.onUserConnection(change));
    api.kwe_registerCallback('kwe_onMeta', (meta: { title: string }) => this.onMeta(meta));
    api.kwe_registerCallback('kwe_onPrintUrl', printAddress);
    api.kwe_registerCallback('kwe_onConfirmAction', (id: number, callback: (isUndone: boolean) => void) =>
      this.onConfirmAction(id, callback),
    );
    api.kwe_registerCallback('kwe_onDocumentServerMessage', Gateway.sendDocumentServerMessage);
    api.kwe_registerCallback('kwe_onError', (id: number, level: number, detail?: string) =>
      this.onError(id, level, detail),
    );
    const header = application.getController('Viewport')?.header;
    if (header) showSaving(api, header);
    // What was removed is back.
    api.kwe_registerCallback('kwe_onUndoRedo', () => this.#endLost?.());
    api.kwe_registerCallback('kwe_onCanUndo', (can: boolean) => header?.btnUndo?.setDisabled(!can));
    api.kwe_registerCallback('kwe_onCanRedo', (can: boolean) => header?.btnRedo?.setDisabled(!can));
    api.kwe_registerCallback('kwe_onStartAction', (type: number, id: number) => this.onLongActionBegin(type, id));
    api.kwe_registerCallback('kwe_onEndAction', (type: number, id: number) => this.onLongActionEnd(type, id));
    api.kwe_setMaxChangesSize(this.editorConfig.maxChangesSize ?? null);
    followCulture(api, this.editorConfig.region ?? this.editorConfig.lang ?? '');
    api.kwe_LoadDocument({
      url,
      title,
      key,
      fileType,
      mode: mode === 'view' ? 'view' : 'edit',
      user: { id: user?.id ?? '', name: user?.name ?? '' },
      permissions,
      ...(pictures && { pictures }),
      fonts,
    });
  }

  onDocumentContentReady(): void {
    removeMask();
    LayoutManager.applyCustomization();
    // What is gone leaves its room to the document.
    if (this.editorConfig.customization?.layout) NotificationCenter.trigger('layout:changed');
    Desktop.process('preloader:hide');
    const header = this.getApplication().getController('Viewport')?.header;
    if (this.api && header) Desktop._onDocumentReady(this.api, header);
    NotificationCenter.trigger('app:face', this.editorConfig);
    // Until here the host hears of what goes wrong, and nobody waits for a document that never comes.
    this._isDocReady = true;
    this.updateWindowTitle(true);
    Gateway.documentReady();
    this.onEditComplete();
    // First the page, then what can be done with it.
    afterPaint(() => {
      this.getApplication().getController('Toolbar')?.onDocumentReady();
      void Themes.on_document_ready();
      NotificationCenter.trigger('app:ready', this.editorConfig);
    });
  }

  /**
   * Tab leads from the panels into the document, too. What is typed there is its text; another Tab goes on through the page, and
   * takes the place of nothing that is selected.
   */
  #takeKeysByTab(): void {
    let isByTab = false;
    let isPassing = false;
    window.addEventListener('keydown', ({ key, defaultPrevented }) => {
      isByTab = key === 'Tab' && !defaultPrevented;
    });
    // It can lead out of the frame, and somebody comes back by a click.
    window.addEventListener('blur', () => {
      isByTab = false;
    });
    document.addEventListener('focusin', ({ target }) => {
      const isDocument = target instanceof Element && target.id === 'area_id';
      // Where it comes from, the document may have had the keys all the time: a search shows what it finds.
      if (isDocument && isByTab) this.api?.kwe_enableKeyEvents(false);
      isByTab = false;
      isPassing = isDocument && this.api?.kwe_IsFocus() === false;
    });
    const onKey = ({ key }: KeyboardEvent): void => {
      if (!isPassing || key === 'Tab' || key === 'Shift') return;
      isPassing = false;
      this.onEditComplete();
    };
    document.addEventListener('keydown', onKey, true);
  }

  /** Gives the keys back to the document, unless a question still waits for its answer, or the file menu is open. */
  onEditComplete(): void {
    const isInFileMenu = this.getApplication().getController('LeftMenu')?.fileMenu.hidden === false;
    if (!ModalWindow.isVisible() && !isInFileMenu) this.api?.kwe_enableKeyEvents(true, takesKeys());
  }

  private notice(text: string, shownMs?: number): () => void {
    return quietNotice(text, this.getApplication().getController('Viewport')?.boxSdk ?? document.body, shownMs);
  }

  /** What is left to do where somebody may not write. */
  private protectionText(): keyof typeof mainTexts {
    if (this.mayOnlyRead) return 'warnProcessRightsChange';
    const protection = this.getApplication().getController('DocProtection');
    const props = protection?.getDocProps();
    if (this.api?.isCommenting || props?.isCommentsOnly) return 'errorOnlyComments';
    if (props?.isFormsOnly) return 'errorOnlyFields';
    return protection?.isAllClosed() ? 'errorOnlyReading' : 'errorProtected';
  }

  /** The host hears why a document does not open; the person, what went wrong with an open one. */
  onError(id: number, level: number = c_oKweError.Level.Critical, detail?: string): void {
    if (!this._isDocReady) {
      if (level === c_oKweError.Level.Critical) Gateway.reportError(id, detail ?? mainTexts.errorOpen);
      return;
    }
    const quiet = id === c_oKweError.ID.EditProtectedRange ? this.protectionText() : quietRefusals[id];
    if (quiet) {
      const end = this.notice(strings.format(mainTexts[quiet], detail));
      if (id === c_oKweError.ID.NumberGone) this.#endLost = end;
      return;
    }
    // A command may fail at every key: one message says it. A dialog is still there while it carries out what was chosen.
    if (this.#refusal?.isVisible()) return;
    const { UplImageExt, UplImageUrl, MediaFile, MediaSize, OtherDocumentAddress, OtherDocumentFile } = c_oKweError.ID;
    const errors: Record<number, string> = {
      [UplImageExt]: mainTexts.errorPictureFormat,
      [UplImageUrl]: mainTexts.errorPictureAddress,
      [MediaFile]: mainTexts.errorMediaFile,
      [MediaSize]: mainTexts.errorMediaSize,
      [OtherDocumentAddress]: mainTexts.errorOtherAddress,
      [OtherDocumentFile]: mainTexts.errorOtherFile,
    };
    const msg = setup.refusalText?.(id, detail) ?? chartRefusal(id) ?? errors[id] ?? mainTexts.errorCommand;
    if (lateRefusals.includes(id)) {
      this.notice(msg);
      return;
    }
    this.#refusal = showError({ msg, cls: 'telling', callback: () => this.onEditComplete() });
  }

  /** Carries out what the person chose; what the engine reports only shows on the buttons. */
  applyDocMode(mode: DocumentMode, isChosen: boolean): void {
    const viewport = this.getApplication().getController('Viewport');
    if (!isChosen) {
      // Who reads sees no changes of their own.
      if (this.api?.isViewMode) return;
      viewport?.header.changeDocMode(mode);
      NotificationCenter.trigger('doc:mode-changed', mode);
      return;
    }
    // Who has lost the right to edit does not get it back by choosing so.
    if (mode !== 'view' && this.mayOnlyRead) return;
    this.isOnlyRead = mode === 'view';
    if (mode !== 'view') this.getApplication().getController('Filling')?.turn(false);
    viewport?.setMode({ isEdit: mode !== 'view' });
    viewport?.header.changeDocMode(mode);
    this.api?.kwe_setDocumentMode(mode);
    // Whatever somebody chooses, nobody may change the document just now.
    if (this.disabledBy.size > 0) this.limitEngine();
    NotificationCenter.trigger('doc:mode-changed', mode);
    this.onEditComplete();
  }

  onOpenDocument(progress: LoadingProgress): void {
    const all = progress.kwe_getFontsCount() + progress.kwe_getImagesCount();
    const loaded = progress.kwe_getCurrentFont() + progress.kwe_getCurrentImage();
    const percent = all > 0 ? Math.min(Math.round((loaded / all) * 100), 100) : 0;
    this.showLoadingText(`${mainTexts.textLoadingDocument}: ${strings.fixedDigits(percent, 3, '  ')}%`);
  }

  private showLoadingText(text: string): void {
    const element = document.getElementById('loadmask-text');
    if (element) element.textContent = text;
    else this.loadMask?.setTitle(text);
  }

  /** Shows what the engine is busy with. */
  onLongActionBegin(type: number, id: number): void {
    if (id === LoadingDocument || id === c_oKweAsyncAction.Open)
      this.showLoadingText(`${mainTexts.textLoadingDocument}…`);
    if (type === c_oKweAsyncActionType.BlockInteraction) document.body.classList.add(busyClass(id));
    if (id === c_oKweAsyncAction.Print) this.showStatus(`${mainTexts.textPreparingPages}…`);
    if (id === c_oKweAsyncAction.Paste) this.showStatus(`${mainTexts.textPasting}…`);
    if (id === c_oKweAsyncAction.UploadImage) latePicture.begin();
    if (id === c_oKweAsyncAction.Paste) latePaste.begin();
  }
  onLongActionEnd(type: number, id: number): void {
    if (type === c_oKweAsyncActionType.BlockInteraction) document.body.classList.remove(busyClass(id));
    if (id === c_oKweAsyncAction.Print || id === c_oKweAsyncAction.Paste) this.showStatus('');
    if (id === c_oKweAsyncAction.UploadImage) latePicture.end();
    if (id === c_oKweAsyncAction.Paste) latePaste.end();
    // Another document was read: who was asked for its password has the keys elsewhere.
    if (id === c_oKweAsyncAction.Open && this._isDocReady) this.onEditComplete();
  }
  private showStatus(text: string): void {
    this.getApplication().getController('Statusbar')?.setStatusCaption(text, true);
  }

  /** The person has chosen to read only. */
  private isOnlyRead = false;
  /** For good, whatever the person chooses. */
  mayOnlyRead = false;
  /** Whether others let the person change the document, be it not just now. */
  get mayChange(): boolean {
    return this.editorConfig.mode !== 'view' && !this.mayOnlyRead && !this._state.isCommenting;
  }
  /** Why nobody may change the document now, and what rests meanwhile. */
  private readonly disabledBy = new Map<string, DisabledParts>();

  /** Tells the engine what is left to do. */
  limitEngine(): void {
    const { api, disabledBy } = this;
    if (!api) return;
    const isDisabled = disabledBy.size > 0;
    const leavesComments = isDisabled && [...disabledBy.values()].every((parts) => parts.leavesComments);
    api.isViewMode = (isDisabled && !leavesComments) || this.isOnlyRead || this.editorConfig.mode === 'view';
    const isCommenting = leavesComments || this._state.isCommenting;
    if (isCommenting !== api.isCommenting) api.kwe_setCommentingMode(isCommenting);
  }

  /** Lets nobody change the document until every reason is gone. */
  disableEditing(disable: boolean, reason = '', parts: DisabledParts = {}): void {
    if (disable) this.disabledBy.set(reason, parts);
    else this.disabledBy.delete(reason);
    const isDisabled = this.disabledBy.size > 0;
    const application = this.getApplication();
    this.limitEngine();
    application.getController('Toolbar')?.toolbar.lockToolbar('viewMode', isDisabled);
    if (parts.review) application.getController('Common.Controllers.ReviewChanges')?.SetDisabled(disable, true);
    const { docmode } = parts.header ?? {};
    if (docmode) application.getController('Viewport')?.header.lockHeaderBtns('mode', disable);
    // Others hear of the wish before this controller does.
    NotificationCenter.trigger('editing:changed');
  }
}
addMethods(Main, groups);
