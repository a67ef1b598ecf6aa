import type { CFontManager } from '../fonts/CFontManager.ts';
import type { CTextMeasurer } from '../fonts/CTextMeasurer.ts';
import type { CGlobalFontLoader } from '../fonts/loading/CGlobalFontLoader.ts';
import type { FontApplication } from '../fonts/types.ts';
import type { CGlobalImageLoader } from '../images/CGlobalImageLoader.ts';
import type { CTextInput2 } from '../view/input/CTextInput2.ts';
import { CDocumentBlobUrls, CDocumentUrls } from './documentUrls.ts';
import { CIdCounter } from './ids/CIdCounter.ts';
import { CTableId } from './ids/CTableId.ts';
import {
  type ChangeHistory,
  type CoEditing,
  type EditorApi,
  noHistory,
  type PasteOptions,
  type PluginHost,
} from './services.ts';

// What an editor has one of. No other module keeps state of the open document at its top level.

/** The undo and redo history of the open document. */
export let History: ChangeHistory = noHistory;
export function setHistory(history: ChangeHistory | null): void {
  History = history ?? noHistory;
}

export let g_oIdCounter = new CIdCounter();
const newTableId = (): CTableId => new CTableId(g_oIdCounter, (object) => History.OnNewObject(object));
/** Every model object by its id. */
export let g_oTableId = newTableId();
/** Starts anew for another document. */
export function resetIds(): void {
  g_oIdCounter = new CIdCounter();
  g_oTableId = newTableId();
}

/** The co-editing manager, or null where nobody else edits the document. */
export let CollaborativeEditing: CoEditing | null = null;
export function setCollaborativeEditing(coEditing: CoEditing | null): void {
  CollaborativeEditing = coEditing;
}

/** The editor API object, or null before an editor started. */
export let editor: EditorApi | null = null;
export function setEditor(api: EditorApi | null): void {
  editor = api;
}

/** The open workbook counts its dates from 1904 rather than from 1900. */
export let bDate1904 = false;
export function setDate1904(is1904: boolean): void {
  bDate1904 = is1904;
}

/** References are shown and typed with the numbers of rows and columns. */
export let g_R1C1Mode = false;
export function setR1C1Mode(isR1C1: boolean): void {
  g_R1C1Mode = isR1C1;
}

/** Runs the plug-ins; null where there are none. */
export let g_kwe_plugins: PluginHost | null = null;
export function setPluginHost(host: PluginHost | null): void {
  g_kwe_plugins = host;
}

/** The hidden element that takes typed text; null before an editor made it. */
export let g_inputContext: CTextInput2 | null = null;
export function setInputContext(context: CTextInput2 | null): void {
  g_inputContext = context;
}

/** Even pages of the open text document have headers and footers of their own. */
export let EvenAndOddHeaders = false;
export function setEvenAndOddHeaders(isDifferent: boolean): void {
  EvenAndOddHeaders = isDifferent;
}

/** The button that offers other ways to paste what was just pasted; null where nothing pastes. */
export let g_specialPasteHelper: PasteOptions | null = null;
export function setSpecialPasteHelper(helper: PasteOptions | null): void {
  g_specialPasteHelper = helper;
}

// What an editor sets up before it opens a document: nothing reads them earlier.

/** Finds fonts by their names. */
export let g_fontApplication = null as unknown as FontApplication;
export function setFontApplication(application: FontApplication): void {
  g_fontApplication = application;
}

/** The font files that the editor knows. */
export let g_font_loader: CGlobalFontLoader | null = null;
export function setFontLoader(loader: CGlobalFontLoader | null): void {
  g_font_loader = loader;
}

/** Code that reads documents hands every text to the font picker, which then loads fonts for its characters. */
export let IsCheckSymbols = false;
export function setCheckSymbols(isOn: boolean): void {
  IsCheckSymbols = isOn;
}

/** The font manager of the canvas renderers. */
export let g_fontManager = null as unknown as CFontManager;
export function setFontManager(manager: CFontManager): void {
  g_fontManager = manager;
}

/** Measures text for layout. */
export let g_oTextMeasurer = null as unknown as CTextMeasurer;
export function setTextMeasurer(measurer: CTextMeasurer): void {
  g_oTextMeasurer = measurer;
}

/** Where the files of the open document are, and the pictures that only this page has. */
export const g_oDocumentUrls = new CDocumentUrls();
export const g_oDocumentBlobUrls = new CDocumentBlobUrls();

/** The pictures of the open document. */
export let g_image_loader = null as unknown as CGlobalImageLoader;
export function setImageLoader(loader: CGlobalImageLoader): void {
  g_image_loader = loader;
}
