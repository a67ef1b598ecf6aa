import { editor, g_image_loader } from '../base/globals.ts';

/** The editor whose document a script works on. */
interface ScriptedEditor {
  addBuilderEndAction?(action: () => void): void;
  addBuilderUndoAction?(action: () => void): void;
  runWithFonts?(names: readonly string[], run: () => void): void;
  /** What was measured in other fonts is measured anew. */
  onFontsArrived?(): void;
  readonly logicDocument: {
    Redraw?(start: number, end: number): void;
  } | null;
}
const scripted = (): ScriptedEditor | null => editor as unknown as ScriptedEditor | null;

let tellAuthor: (line: string) => void = () => {};
const told = new Set<string>();
/** Where the script that runs writes to. */
export function setScriptLog(log: (line: string) => void): void {
  tellAuthor = log;
  told.clear();
}
/** Tells the author of a script what is wrong with a call, once. The script goes on. */
export function logError(message: string): void {
  if (told.has(message)) return;
  told.add(message);
  tellAuthor(message);
}

/** Something that waits until the script has ended, however it does. */
export const whenScriptEnds = (action: () => void): void => scripted()?.addBuilderEndAction?.(action);
/** The way back from something that the document's history doesn't know: a script that fails leaves nothing behind. */
export const whenScriptFails = (undo: () => void): void => scripted()?.addBuilderUndoAction?.(undo);

const named = { fonts: new Set<string>(), pictures: new Set<string>() };

/** Nobody waits longer for what may never come. */
const longestWait = 10_000;
const notForever = (event: Promise<unknown>): Promise<unknown> =>
  Promise.race([event, new Promise((resolve) => setTimeout(resolve, longestWait))]);
let arriving: Promise<unknown> = Promise.resolve();
/** Resolves once the fonts and pictures are there that the last script has named. */
export const whenNamedCame = (): Promise<unknown> => notForever(arriving);

const fittedFont = 'Arial';
/** Resolves once a script may begin: the letters of a watermark are fitted to the page in their own font. */
export async function whenReadyFor(source: string): Promise<void> {
  const own = scripted();
  if (!own?.runWithFonts || !source.includes('Watermark')) return;
  await notForever(new Promise<void>((resolve) => own.runWithFonts!([fittedFont], resolve)));
}

/** A script never waits: what it names is loaded after it, and then the pages follow. */
function loadNamed(): void {
  const [fonts, pictures] = [[...named.fonts], [...named.pictures]];
  named.fonts.clear();
  named.pictures.clear();
  const own = scripted();
  let isLater = false;
  const fontsCame = new Promise<void>((resolve) => {
    if (!fonts.length || !own?.runWithFonts) resolve();
    else
      own.runWithFonts(fonts, () => {
        if (isLater) own.onFontsArrived?.();
        resolve();
      });
  });
  const picturesCame = new Promise<void>((resolve) => {
    if (!pictures.length) resolve();
    else
      g_image_loader.LoadImagesWithCallback(pictures, () => {
        own?.logicDocument?.Redraw?.(-1, -1);
        resolve();
      });
  });
  isLater = true;
  arriving = Promise.all([fontsCame, picturesCame]);
}

function remember(names: Set<string>, name: string): void {
  if (named.fonts.size + named.pictures.size === 0) whenScriptEnds(loadNamed);
  names.add(name);
}
export const LoadFont = (name: string): void => remember(named.fonts, name);
export const loadPicture = (url: string): void => remember(named.pictures, url);
