import { encodeBase64 } from '../base/codecs/Base64.ts';
import { c_oKweAsyncAction, c_oKweAsyncActionType, c_oKweConfirm, c_oKweError } from '../base/codes/editorNotices.ts';
import {
  g_image_loader,
  g_inputContext,
  g_oDocumentUrls,
  History,
  setEditor,
  setImageLoader,
} from '../base/globals.ts';
import { kwe_CHandlersList } from '../base/kwe_CHandlersList.ts';
import { addMethods, type MethodsIn } from '../base/methods.ts';
import type { EditorApi } from '../base/services.ts';
import type { Steps } from '../base/steps.ts';
import { ToldError } from '../base/ToldError.ts';
import { type FileSignature, viewerPage } from '../base/viewerPage.ts';
import type { ChartPreviewManager } from '../charts/gallery/ChartPreviewManager.ts';
import { FontPickerByCharacter } from '../fonts/selection/FontPickerByCharacter.ts';
import type { NamedFace } from '../fonts/types.ts';
import type { ClrScheme } from '../format/theme/ClrScheme.ts';
import type { CTheme } from '../format/theme/CTheme.ts';
import type { FontScheme } from '../format/theme/FontScheme.ts';
import { type FontFiles, type PictureText, UsedFonts } from '../graphics/print/UsedFonts.ts';
import type { CChangesBase } from '../history/changes/CChangesBase.ts';
import { packBytes, unpackBytes } from '../history/coediting/plainMessages.ts';
import type { SessionMessage } from '../history/coediting/sessionMessages.ts';
import { CGlobalImageLoader } from '../images/CGlobalImageLoader.ts';
import { takeSharedPicture } from '../images/uploadImages.ts';
import type { DrawingObjectsController } from '../interaction/DrawingObjectsController.ts';
import { cultureOfTag, currencyOfTag, g_oLCID, setCurrentCultureInfo } from '../numbers/culture.ts';
import { pluginsApi } from '../plugins/pluginsApi.ts';
import type { DocumentInformation } from '../properties/DocumentInformation.ts';
import { informationApi } from '../properties/informationApi.ts';
import type { NewOleObject } from '../shapes/create/createOleObject.ts';
import type { CShape } from '../shapes/objects/CShape.ts';
import type { CSignatureLine } from '../shapes/objects/CSignatureLine.ts';
import type { SmartArtPreviewDrawer } from '../smartart/gallery/SmartArtPreviewDrawer.ts';
import type { SharedPlaces } from '../view/carets/SharedPlaces.ts';
import { onPainted, pause, whenIdle } from '../view/frames.ts';
import { takeStrayKey } from '../view/input/strayKeys.ts';
import { EditorActionSpeaker } from '../view/speech/EditorActionSpeaker.ts';
import { whenFree } from '../view/whenFree.ts';
import type { EditorId } from '../xml/XmlWriterContext.ts';
import { chartApi } from './chartApi.ts';
import { cropApi } from './cropApi.ts';
import { diagramApi } from './diagramApi.ts';
import type { kwe_CAdjustPrint } from './downloadOptions.ts';
import { drawingApi } from './drawingApi.ts';
import { eyedropperApi } from './eyedropperApi.ts';
import { fileProtectionApi } from './fileProtectionApi.ts';
import { FontsNotLoaded } from './fontFilesOfPage.ts';
import { startEditorFonts } from './fontsOfPage.ts';
import { LivePreview } from './LivePreview.ts';
import { type DrawingTool, newDrawingsApi } from './newDrawingsApi.ts';
import { numberFormatApi } from './numberFormatApi.ts';
import { OpeningProgress } from './OpeningProgress.ts';
import { oleObjectApi } from './oleObjectApi.ts';
import { beginOpening, markStage } from './openingStages.ts';
import { PageRecorder, type RecordedPages } from './PageRecorder.ts';
import { pictureApi } from './pictureApi.ts';
import type { PrintedPage } from './printedPages.ts';
import { type MakeShared, Sharing } from './Sharing.ts';
import { type SelectedElement, selectedElementsApi } from './selectedElementsApi.ts';
import { newsOf } from './serverNews.ts';
import { sharingApi } from './sharingApi.ts';
import { signatureLinesApi } from './signatureLinesApi.ts';
import { signingApi, type WrittenName } from './signingApi.ts';
import { symbolApi } from './symbolApi.ts';
import { textArtApi } from './textArtApi.ts';
import { textImportApi } from './textImportApi.ts';
import { themeApi } from './themeApi.ts';
import { type NestedWork, unfinishedApi } from './unfinishedApi.ts';
import { type HeldPlace, WaitingChanges } from './WaitingChanges.ts';

export { viewerPage };

/** Milliseconds after the first change. */
const savingDelay = 1000;
/** Milliseconds after which a document is taken for shown. */
const quietTime = 1000;
/** Browsers compile well only what has run a few times. */
const rehearsals = 2;

/** Nobody needs a rehearsal any more. */
class DocumentHasCome extends Error {}

type Handler = (...args: never[]) => void;

/** What an editor is told of the document that it opens. */
export interface OpenedDocument {
  url: string;
  title?: string;
  key?: string;
  fileType?: string;
  mode?: 'edit' | 'view';
  user?: { id: string; name: string };
  permissions?: Readonly<Record<string, unknown>>;
  /** The addresses of its pictures, by their names, where the page around the editor has other ones. */
  pictures?: Readonly<Record<string, string>>;
  /** The fonts that it needs first, as far as its file tells. */
  fonts?: readonly NamedFace[];
}

const groups = [
  informationApi,
  fileProtectionApi,
  chartApi,
  diagramApi,
  drawingApi,
  cropApi,
  eyedropperApi,
  pictureApi,
  selectedElementsApi,
  textArtApi,
  newDrawingsApi,
  signatureLinesApi,
  signingApi,
  oleObjectApi,
  themeApi,
  symbolApi,
  textImportApi,
  numberFormatApi,
  pluginsApi,
  sharingApi,
  unfinishedApi,
] as const;
export interface EditorApiBase extends MethodsIn<typeof groups> {}

/** How many pictures of a document are on their way together. */
const picturesAtOnce = 4;

/** What the API objects of all editors share: events, opening, and the keys. */
export abstract class EditorApiBase implements EditorApi {
  abstract readonly editorId: EditorId;
  readonly handlers = new kwe_CHandlersList();
  readonly elementId: string;
  /** The person changes nothing, not even comments. */
  isReading = false;
  /** Others leave this person nothing but comments. */
  isCommenting = false;
  isDocumentLoadComplete = false;
  DocInfo: EditorApi['DocInfo'] = null;
  /** Whether the person chooses from a menu or dialog that means the document as it was when it opened. */
  isAsking: () => boolean = () => false;
  /** Whether the person has typed a moment ago, in a document that others have open, too. */
  isTyping: () => boolean = () => false;
  document: OpenedDocument = { url: '' };
  readonly waitingChanges = new WaitingChanges(() => this.onFontsArrived(), this);
  readonly preview = new LivePreview(this);
  /** What is changed now is taken back at once. */
  isTrying = false;
  nestedWork: NestedWork | null = null;
  chartPreviews: ChartPreviewManager | null = null;
  smartArtPreviews: SmartArtPreviewDrawer | null = null;
  shapeNames: Readonly<Record<string, string>> = {};
  /** What draws on the pages at the moment. */
  drawingTool: DrawingTool | null = null;
  putToolAway: (() => void) | null = null;
  /** Writes the crop that is going on. */
  endCrop: (() => void) | null = null;
  /** Leaves the eyedropper with nothing picked, while it is out. */
  endEyedropper: (() => void) | null = null;
  private hasKeys = false;
  private restrictions = 0;
  protected readonly recorder = new PageRecorder((stream) =>
    this.sendEvent('kwe_onDocumentServerMessage', {
      type: 'print',
      data: encodeBase64(stream, 0, stream.length, false),
    }),
  );
  /** Grows when somebody changes the document. */
  changeCount = 0;
  /** The open document's part in a session of several people. */
  sharing: Sharing | null = null;
  /** The connection to the others, which a host may have given a token. */
  get CoAuthoringApi(): { get_jwt(): string | undefined } | null {
    const { sharing } = this;
    return sharing && { get_jwt: () => sharing.token };
  }
  /** Who is here, for what scripts and pictures are marked with. */
  get documentUserId(): string {
    return this.DocInfo?.get_UserId?.() ?? '';
  }
  /** There are changes that the server does not have yet. */
  private hasUnsent = false;
  private isSavingStopped = false;
  private savingTimer: ReturnType<typeof setTimeout> | null = null;

  constructor({ 'id-view': elementId }: { 'id-view': string }) {
    this.elementId = elementId;
    setEditor(this);
    for (const name of ['kwe_onUserActionStart', 'kwe_onBeforeUndoRedo', 'kwe_onCloseFile'])
      this.kwe_registerCallback(name, () => this.endCrop?.());
    for (const name of ['pointerdown', 'keydown'])
      window.addEventListener(name, () => this.waitingChanges.leavePlace(), true);
    const takeKeys = (event: KeyboardEvent): void => {
      if (this.kwe_IsFocus()) takeStrayKey(event, () => this.kwe_enableKeyEvents(true));
    };
    window.addEventListener('keydown', takeKeys, true);
    EditorActionSpeaker.runIfAsked();
  }

  /** Whether the document itself can't be changed here. Comments have a right of their own. */
  get isViewMode(): boolean {
    return this.isReading || this.isCommenting;
  }
  set isViewMode(isReading: boolean) {
    this.isReading = isReading;
  }
  kwe_setCommentingMode(isOn: boolean): void {
    this.isCommenting = isOn;
  }

  /** People have nothing but their fingers here. */
  get isMobileVersion(): boolean {
    return matchMedia('(pointer: coarse)').matches && !matchMedia('(any-pointer: fine)').matches;
  }

  /** Has a screen reader say what the person comes to and does. */
  kwe_setScreenReader(isOn: boolean): void {
    if (isOn) EditorActionSpeaker.run();
    else EditorActionSpeaker.stop();
  }

  // Events

  kwe_registerCallback(name: string, handler: Handler): void {
    this.handlers.add(name, handler);
  }
  kwe_unregisterCallback(name: string, handler: Handler): void {
    this.handlers.remove(name, handler);
  }
  sendEvent(name: string, ...args: unknown[]): void {
    if (!this.isTrying) this.handlers.trigger(name, ...args);
  }

  getEditorId(): EditorId {
    return this.editorId;
  }

  // Culture

  /**
   * How numbers and dates are typed and shown: by a language tag or the number of a culture, with separators of the
   * person's own if given.
   */
  kwe_setLocale(region: string | number, decimal?: string | null, group?: string | null): void {
    const culture = cultureOfTag(region);
    if (culture === null || !setCurrentCultureInfo(culture, decimal, group, currencyOfTag(region))) return;
    if (this.isDocumentLoadComplete) this.onCultureChanged();
  }
  /** The number of the culture. */
  kwe_getLocale(): number {
    return g_oLCID;
  }
  /** What is shown by the culture is laid out and painted anew. */
  protected abstract onCultureChanged(): void;

  // Opening

  /** Loads the fonts alone, so that a later page finds them in the browser's cache. */
  kwe_loadFontsFromServer(): void {
    void startEditorFonts();
  }

  /** The font files for what pictures write; null where it may be any. */
  kwe_getFontFiles(texts: readonly PictureText[]): FontFiles | null {
    const fonts = new UsedFonts();
    for (const text of texts) fonts.addPictureText(text);
    return fonts.getFiles();
  }

  /** The names of the fonts whose text is in others, on the screen and on paper. */
  kwe_getLostFonts(): string[] {
    return FontPickerByCharacter.getLostFonts();
  }

  kwe_LoadDocument(info: OpenedDocument): void {
    if (this.isDocumentLoadComplete) this.sendEvent('kwe_onCloseFile');
    this.putToolAway?.();
    this.document = info;
    this.isViewMode = info.mode === 'view';
    this.kwe_setUserName(info.user?.name ?? '');
    const opening = this.open().catch((error: unknown) => {
      const told = error instanceof ToldError ? error.message : undefined;
      if (!told) console.error(error);
      const { NotLoaded, Unknown } = c_oKweError.ID;
      const id = error instanceof FontsNotLoaded ? NotLoaded : Unknown;
      this.sendEvent('kwe_onError', id, c_oKweError.Level.Critical, told);
    });
    void this.during(c_oKweAsyncActionType.BlockInteraction, c_oKweAsyncAction.Open, opening);
  }

  /** The name under which the person changes and comments from now on. */
  kwe_setUserName(name: string): void {
    const { user } = this.document;
    // Guests are told apart by the names that they choose: all of them come with one id.
    const id = (user?.name ? user.id : name || user?.id) ?? '';
    // Tracked changes and comments must have an author.
    this.DocInfo = { get_UserName: () => name || 'Guest', get_UserId: () => id };
  }

  /** "kwe_onStartAction" and "kwe_onEndAction" (type, action) tell what the engine is busy with. */
  sync_StartAction(type: number, action: number): void {
    this.sendEvent('kwe_onStartAction', type, action);
  }
  sync_EndAction(type: number, action: number): void {
    this.sendEvent('kwe_onEndAction', type, action);
  }
  protected async during(type: number, action: number, work: Promise<void>): Promise<void> {
    this.sync_StartAction(type, action);
    await work;
    this.sync_EndAction(type, action);
  }

  /** "kwe_onOpenDocumentProgress" (progress), until the document is there. */
  private readonly progress = new OpeningProgress((progress) => {
    if (!this.isDocumentLoadComplete) this.sendEvent('kwe_onOpenDocumentProgress', progress);
  });
  /** Loads the fonts that what was read asks for. */
  protected loadDocumentFonts(): Promise<void> {
    return new Promise((resolve) =>
      FontPickerByCharacter.loadFonts(null, resolve, (loaded, count) => this.progress.setFonts(loaded, count)),
    );
  }

  /** Gets the fonts that text has to do without. Answers whether it has them all now. */
  private async loadLostFonts(): Promise<boolean> {
    const { hasNew, isWhole } = await FontPickerByCharacter.loadLost();
    if (hasNew) this.onFontsArrived();
    return isWhole;
  }

  /** The names that stand on lines of the document, by their pictures or letters. */
  readonly writtenNames = new Map<string, WrittenName>();
  /** The document is another one than was signed. */
  hidesNames = false;

  private rehearsal: Promise<void> = Promise.resolve();
  private isRehearsing = false;
  /** All that is rehearsed has been: until it has a document, the editor has nothing more to do. */
  hasRehearsed = false;

  /**
   * Opens a few words that nobody sees, for an editor whose document is still on its way. With that the engine is compiled
   * and its usual fonts are there: the document shows in half the time.
   */
  async kwe_rehearse(): Promise<void> {
    const run = async (): Promise<void> => {
      await startEditorFonts();
      if (this.document.url) return;
      this.isRehearsing = true;
      try {
        await this.openSample();
      } finally {
        this.isRehearsing = false;
      }
    };
    for (let round = 0; round < rehearsals; round++) {
      await viewerPage()?.untilQuiet?.(true);
      await new Promise<void>((resolve) => whenIdle(resolve));
      if (this.document.url) return;
      this.rehearsal = run().catch((error: unknown) => {
        if (!(error instanceof DocumentHasCome)) console.warn('The engine could not be tried out:', error);
      });
      await this.rehearsal;
    }
    this.hasRehearsed = true;
  }
  protected async openSample(): Promise<void> {}
  /** Between the parts of an opening: a rehearsal ends as soon as there is a document. */
  protected async goOnRehearsing(): Promise<void> {
    if (!this.isRehearsing) return;
    await pause();
    if (this.document.url) throw new DocumentHasCome();
  }

  private async startFonts(faces: readonly NamedFace[] = []): Promise<void> {
    await startEditorFonts();
    FontPickerByCharacter.loadAhead(faces);
  }
  /** Has fonts come while the document is still on its way that needs them. */
  kwe_expectFonts(faces: readonly NamedFace[]): void {
    // The document asks for them again, and hears of a failure.
    this.startFonts(faces).catch(() => undefined);
  }

  /** People see at least the start of the document. */
  private isStartTold = false;
  /** Resolves once the first pages are on the screen. What covers them gives way in the same picture. */
  protected async tellStart(): Promise<void> {
    if (!this.isStartTold) {
      this.sendEvent('kwe_onFirstPagesShown');
      viewerPage()?.uncover?.();
    }
    this.isStartTold = true;
    await new Promise<void>(onPainted);
    markStage('firstPage');
  }

  private async open(): Promise<void> {
    await this.rehearsal;
    this.isStartTold = false;
    beginOpening();
    const fonts = this.startFonts(this.document.fonts).then(() => markStage('fonts'));
    const [bytes] = await Promise.all([this.fetchDocument(), fonts]);
    if (!g_image_loader) setImageLoader(new CGlobalImageLoader());
    g_image_loader.getFullImageSrc2 = (name) => this.getImageAddress(name);
    g_image_loader.onLinked = () => viewerPage()?.offerLinkedPictures?.(() => this.loadLinkedPictures());
    this.waitingChanges.clear();
    for (const [name, url] of Object.entries(this.document.pictures ?? {})) g_oDocumentUrls.addImageUrl(name, url);
    FontPickerByCharacter.beginDocument();
    await this.openBinary(bytes);
    History.UserSaveMode = true;
    this.tellTheme();
    this.isDocumentLoadComplete = true;
    await this.tellStart();
    this.sendEvent('kwe_onDocumentContentReady');
    viewerPage()?.tellOpened?.(window);
    FontPickerByCharacter.watchLost(() => {
      void viewerPage()?.awaitFonts?.(FontPickerByCharacter.lacksLetters(), () => this.loadLostFonts());
    });
    setTimeout(() => whenFree(() => void this.loadUnseenFonts()), quietTime);
  }
  /** What is seen comes first. */
  private async loadUnseenFonts(): Promise<void> {
    await FontPickerByCharacter.finishLoading();
    const others = this.otherFonts();
    if (others) FontPickerByCharacter.loadOtherStyles(others);
  }
  /** The names of fonts that the document has and doesn't show yet; null where nobody will ask for any, nor for other styles. */
  protected otherFonts(): readonly string[] | null {
    return [];
  }

  private async fetchDocument(): Promise<Uint8Array> {
    const held = viewerPage()?.getDocument?.(this.document.url);
    if (held) return new Uint8Array(held);
    const response = await fetch(this.document.url);
    if (!response.ok) throw new Error(`The document could not be loaded: HTTP ${response.status}`);
    return new Uint8Array(await response.arrayBuffer());
  }

  /** The pictures of a document lie beside it, or with the viewer page. */
  private getImageAddress(name: string): string {
    if (/^(?:blob|data|https?):/.test(name)) {
      const local = g_oDocumentUrls.getLocal(name);
      return (local && g_oDocumentUrls.getUrl(local)) || name;
    }
    const known = g_oDocumentUrls.getImageUrl(name);
    if (known) return known;
    let address = '';
    viewerPage()?.getImageURL?.(g_oDocumentUrls.mediaPrefix + name, (url) => {
      address = url;
    });
    if (address) g_oDocumentUrls.addImageUrl(name, address);
    return address || name;
  }

  /** The viewer page has other addresses for the document's pictures: the old ones lead nowhere any more. */
  kwe_renewPictures(): void {
    for (const [local, former] of g_oDocumentUrls.entries()) {
      viewerPage()?.getImageURL?.(local, (url) => {
        if (!url || url === former) return;
        g_oDocumentUrls.addUrl(local, url);
        g_image_loader.moveImage(former, url, () => this.showArrived?.());
      });
    }
  }

  /** Draws anew what shows a picture, or without an address, all that shows any. */
  private showArrived: ((address?: string) => void) | null = null;

  private async loadLinkedPictures(): Promise<boolean> {
    const areAllThere = await g_image_loader.loadLinkedPictures();
    this.showArrived?.();
    return areAllThere;
  }

  /** Loads pictures by their names in the document: what shows them is drawn anew as they arrive. */
  protected async loadPictures(names: readonly string[], onArrival?: (address?: string) => void): Promise<void> {
    if (onArrival) this.showArrived = onArrival;
    const addresses = [...new Set(names.map((name) => g_image_loader.getFullImageSrc2(name)))];
    this.progress.expectImages(addresses.length);
    const load = (address: string): Promise<void> =>
      new Promise((resolve) => {
        g_image_loader.LoadImagesWithCallback([address], () => {
          onArrival?.(address);
          this.progress.onImage();
          resolve();
        });
      });
    // Dozens of photos at once would keep the first ones waiting, and the page.
    const loadOthers = async (): Promise<void> => {
      for (let next = addresses.shift(); next !== undefined; next = addresses.shift()) await load(next);
    };
    await Promise.all(Array.from({ length: picturesAtOnce }, loadOthers));
  }

  /** Reads a document and lays out what is seen first. */
  protected abstract openBinary(bytes: Uint8Array): Promise<void>;

  // The theme

  /** The colours and fonts that people were told of last. */
  toldSchemes: { clrScheme: ClrScheme | null; fontScheme: FontScheme | null } = { clrScheme: null, fontScheme: null };
  /** What gives the shown part of the document its colours and fonts. */
  abstract getTheme(): CTheme | null;
  abstract applyColorScheme(scheme: ClrScheme): void;
  abstract applyFontScheme(scheme: FontScheme): void;

  // What is selected

  /** What selects and changes the drawings that are shown; null where there are none. */
  getGraphicController(): DrawingObjectsController | null {
    return null;
  }
  /**
   * Gives a tool to what has the drawings that are pressed, until it is done or put away. The answer puts it away; null
   * where nobody can draw.
   */
  startDrawing(_take: (controller: DrawingObjectsController) => void, _onEnd: () => void): (() => void) | null {
    return null;
  }
  get isStartAddShape(): boolean {
    return this.drawingTool !== null && 'shape' in this.drawingTool;
  }
  /** Puts a new shape that asks for a signature into the document; nothing where there is no place for it. */
  placeSignatureLine(_make: (isWord: boolean) => CShape): CSignatureLine | null {
    return null;
  }
  /** Puts an object of another program where new drawings come, behind the picture that shows it. */
  kwe_addOleObject(_object: NewOleObject): void {}
  /** What of the text the cursor is in. */
  getTextElements(_isWithSpelling: boolean): SelectedElement[] {
    return [];
  }
  /** Lays out what changes concern that no command brings along. */
  abstract layOutChanges(changes: readonly CChangesBase[]): void;
  /** The document as it is now, in the binary that the editor opens. */
  abstract kwe_getEditorBinary(): Uint8Array;

  abstract getInformation(): DocumentInformation | null;
  abstract changeInformation(change: (information: DocumentInformation) => void): void;

  // Keys, and what may be done

  kwe_IsFocus(): boolean {
    return this.hasKeys;
  }
  /** Gives the keys to the document, by default with the focus, or takes them away from it. */
  kwe_enableKeyEvents(isEnabled: boolean, isFocused = isEnabled): void {
    this.hasKeys = isEnabled;
    if (g_inputContext) g_inputContext.InterfaceEnableKeyEvents = isEnabled;
    if (!isFocused) return;
    const area = g_inputContext?.HtmlArea;
    // The key that ended something elsewhere begins no new line in place of what is selected here.
    const { event } = window;
    if (event instanceof KeyboardEvent && event.key === 'Enter' && event.target !== area) event.preventDefault();
    area?.focus({ preventScroll: true });
  }
  kwe_getLocalRestrictions(): number {
    return this.restrictions;
  }
  kwe_setLocalRestrictions(restriction: number): void {
    if (restriction === this.restrictions) return;
    this.restrictions = restriction;
    this.sendEvent('kwe_onChangeRestrictions', restriction);
  }

  // Saving. The server is told of changes while people work, for locks and co-authors. A document is saved only when
  // somebody has its file.

  /** The user has changed the document: the server is told after a pause, once for many changes. */
  onDocumentChanged(): void {
    if (this.isTrying) return;
    this.changeCount++;
    this.waitingChanges.noteChange();
    this.recorder.onChange();
    this.hasUnsent = true;
    this.tellTheme();
    this.tellModified();
    if (!this.isSavingStopped && !this.sharing) this.savingTimer ??= setTimeout(() => this.kwe_Save(true), savingDelay);
    this.checkSize();
    this.checkSignatures();
  }

  private maxChangesSize: number | null = null;
  /** The most characters of changes that the server takes at once, if it says so. */
  kwe_setMaxChangesSize(size: number | null): void {
    this.maxChangesSize = size;
  }
  /** Asks before the server gets more than it takes. Who keeps such changes has them on this device alone. */
  private checkSize(): void {
    const { maxChangesSize } = this;
    if (maxChangesSize === null || (History.GetLocalChangesSize?.() ?? 0) <= maxChangesSize) return;
    this.maxChangesSize = null;
    this.kwe_stopSaving();
    this.sendEvent('kwe_onConfirmAction', c_oKweConfirm.ConfirmMaxChangesSize, (isUndone: boolean) => {
      if (!isUndone) return;
      this.Undo();
      this.maxChangesSize = maxChangesSize;
      this.kwe_continueSaving();
    });
  }

  /** The signatures that somebody has given up, or is asked about. */
  private givenUp: readonly FileSignature[] = [];
  /** Asks at the first change of a signed document: with that, its file loses the signatures. */
  private checkSignatures(): void {
    if (this.keepsSignatures()) return;
    const signatures = viewerPage()?.signaturesOfFile?.() ?? [];
    if (signatures === this.givenUp || !signatures.some(({ state }) => state !== 'invalid')) return;
    this.givenUp = signatures;
    this.kwe_stopSaving();
    this.sendEvent('kwe_onConfirmAction', c_oKweConfirm.ConfirmEditSigned, (isEdited: boolean) => {
      if (!isEdited) {
        // More may have been typed until the question was there.
        this.kwe_undoAllChanges();
        this.givenUp = [];
      }
      this.kwe_continueSaving();
    });
  }
  /** Whether a signed file can be changed and stay signed. */
  protected keepsSignatures(): boolean {
    return false;
  }
  private tellModified(): void {
    const isModified = this.isDocumentModified();
    this.sendEvent('kwe_onDocumentModifiedChanged', isModified);
    this.followSigned(isModified);
  }
  private readonly comingChanges = new Set<Promise<unknown>>();
  /** A change that somebody has asked for and that takes a moment, like the hash of a password: files wait for it. */
  async waitForChange<T>(change: Promise<T>): Promise<T> {
    this.comingChanges.add(change);
    this.tellModified();
    try {
      return await change;
    } finally {
      this.comingChanges.delete(change);
      this.tellModified();
    }
  }
  async finishChanges(): Promise<void> {
    await Promise.allSettled(this.comingChanges);
  }
  /** Whether the document differs from the file that somebody has. What waits for its fonts counts, too. */
  isDocumentModified(): boolean {
    const isNewer = this.sharing?.isNewer ?? History.Have_Changes?.() ?? false;
    const isComing = this.comingChanges.size > 0 || this.waitingChanges.hasChanges || g_inputContext?.hasWaiting();
    return isNewer || isComing || (viewerPage()?.isFileNewer?.() ?? false);
  }
  /** Keeps changes here until saving goes on: somebody decides about them. */
  kwe_stopSaving(): void {
    this.isSavingStopped = true;
    if (this.savingTimer !== null) clearTimeout(this.savingTimer);
    this.savingTimer = null;
  }
  kwe_continueSaving(): void {
    this.isSavingStopped = false;
    if (this.hasUnsent) this.savingTimer ??= setTimeout(() => this.kwe_Save(true), savingDelay);
  }
  /** Sends the server what it does not have yet. Unless it happens by itself, the file is handed over, too. */
  kwe_Save(isAutoSave = false): void {
    if (this.sharing) this.sharing.exchange();
    else if (this.hasUnsent && !this.isSavingStopped) {
      if (this.savingTimer !== null) clearTimeout(this.savingTimer);
      this.savingTimer = null;
      this.hasUnsent = false;
      this.sendEvent('kwe_onDocumentServerMessage', {
        type: 'saveChanges',
        startSaveChanges: true,
        endSaveChanges: true,
      });
    }
    if (!isAutoSave) void this.kwe_handOver();
  }

  /** The person saves the document, or it may vanish: comments that are still being written count. */
  kwe_finishComments(): void {
    this.sendEvent('kwe_onFinishComments');
  }
  /**
   * Gives the document's file to whoever keeps it: the viewer page knows whom. Answers whether it was kept, as
   * "kwe_onSaved" (file) and "kwe_onSaveFailed" (text, empty where the person stopped it) do.
   */
  async kwe_handOver(isCopy = false): Promise<boolean> {
    this.kwe_finishComments();
    const action = [c_oKweAsyncActionType.Information, c_oKweAsyncAction.Save] as const;
    this.sendEvent('kwe_onStartAction', ...action);
    try {
      const file = await viewerPage()?.saveDocument?.(isCopy);
      // A server without a page of ours has had all changes.
      if (!file) this.kwe_endHandingOver(this.kwe_startHandingOver(), true);
      this.sendEvent('kwe_onEndAction', ...action);
      this.sendEvent('kwe_onSaved', file ?? {});
      return true;
    } catch (error) {
      this.sendEvent('kwe_onEndAction', ...action);
      // The error is of another window's class.
      const hasText = typeof error === 'object' && error !== null && 'message' in error;
      this.sendEvent('kwe_onSaveFailed', String(hasText ? error.message : error));
      return false;
    }
  }

  /** Brackets the making of the document's file. What is being typed counts. */
  kwe_startHandingOver(): object {
    this.kwe_finishTyping();
    this.preview.end();
    const place = History.StartHandingOver?.() ?? {};
    this.sharing?.onFile(place);
    if (this.changeCount > 0 || this.isDocumentModified()) {
      const information = this.getInformation();
      information?.dropFinalMark();
      information?.dropOldFacts();
    }
    return place;
  }
  kwe_endHandingOver(place: object, isKept: boolean): void {
    History.EndHandingOver?.(place, isKept);
    if (isKept) {
      this.sharing?.onKept(place);
      this.getInformation()?.Core.onSaved();
    }
    this.tellModified();
  }
  /** Takes what is being typed or cropped into the document. */
  kwe_finishTyping(): void {
    this.endCrop?.();
    g_inputContext?.onCompositionEnd();
    // What waits for its fonts counts, too.
    g_inputContext?.flush();
    this.waitingChanges.run();
  }
  /** Runs a change once the fonts that are asked for have come. */
  whenFontsAreThere(change: () => void): void {
    this.waitingChanges.add(change, (onArrival) => FontPickerByCharacter.loadFonts(null, onArrival));
  }
  /** Fonts have come that text had to do without. */
  abstract onFontsArrived(): void;
  /** Holds the place of the cursor, or of what is selected, for a change that comes later. */
  abstract holdPlace(): HeldPlace;
  abstract isBusy(hasGoneOn: boolean): boolean;
  tellPlaceGone(): void {
    this.sendEvent('kwe_onError', c_oKweError.ID.PlaceGone, c_oKweError.Level.NoCritical);
  }

  /** Goes back to what was saved last, or to what was opened. Where nothing leads there any more, nothing changes. */
  kwe_undoAllChanges(): void {
    const steps = History.GetStepsToSaved?.() ?? 0;
    if (steps < 0) this.undoSteps(-steps);
    for (let step = 0; step < steps; step++) this.Redo();
  }
  protected undoSteps(count: number): void {
    for (let step = 0; step < count; step++) this.Undo();
  }
  abstract Undo(): void;
  abstract Redo(): void;

  /** What is printed, page by page: somebody looks at it first. */
  abstract kwe_getPrintedPages(print?: kwe_CAdjustPrint): Promise<readonly PrintedPage[]>;
  /** Records the pages for the viewer page, which makes a PDF of them. */
  protected printPages(pages: RecordedPages, signal: AbortSignal | null): Promise<void> {
    const { Information } = c_oKweAsyncActionType;
    const prepare: RecordedPages['prepare'] = async (takeSteps) => {
      await this.finishWrittenNames();
      await pages.prepare(takeSteps);
    };
    return this.during(Information, c_oKweAsyncAction.Print, this.recorder.print({ ...pages, prepare }, signal));
  }

  kwe_onServerMessage(message: unknown): void {
    const { type } = (message ?? {}) as { type?: unknown };
    const news = newsOf(message);
    if (news) this.sendEvent(...news);
    this.sendEvent('kwe_onServerMessage', message);
    if (type === 'session') {
      this.sharing?.end();
      this.sharing = new Sharing(
        () => this.loadSharedChanges(),
        () => this.loadSharedPlaces(),
        () => this.beginFingerprint(),
        (own) => {
          const message = packBytes(own);
          if (!viewerPage()?.tellOthers?.(window, message)) this.sendEvent('kwe_onDocumentServerMessage', message);
        },
        (name, ...args) => this.sendEvent(name, ...args),
      );
    }
    const told = unpackBytes(message) as SessionMessage;
    this.changeCount++;
    if (told.type === 'picture') this.takeSharedPicture(told);
    this.sharing?.receive(told);
  }
  private takeSharedPicture({ name, bytes }: Extract<SessionMessage, { type: 'picture' }>): void {
    const address = takeSharedPicture(name, new Uint8Array(bytes));
    if (address) g_image_loader.LoadImagesWithCallback([address], () => this.showArrived?.());
  }
  /** What lets several people change the open document; null where this editor has none. */
  protected loadSharedChanges(): Promise<MakeShared | null> {
    return Promise.resolve(null);
  }
  /** Begins to make what tells whether others have the same document; null while it is shown otherwise than it is. */
  protected beginFingerprint(): Steps<string> | null {
    return null;
  }
  /** What shows where others are in the document. */
  protected loadSharedPlaces(): Promise<SharedPlaces | null> {
    return Promise.resolve(null);
  }
}
addMethods(EditorApiBase, groups);
