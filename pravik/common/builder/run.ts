import { editor, g_image_loader } from '../base/globals.ts';

/** The editor whose document a script works on. */
interface ScriptedEditor {
  addBuilderEndAction?(action: () => void): void;
  runWithFonts?(names: readonly string[], run: () => void): void;
  /** What was measured in other fonts is measured anew. */
  onFontsArrived?(): void;
  readonly logicDocument: {
    Redraw?(start: number, end: number): void;
  } | null;
}
const scripted = (): ScriptedEditor | null => editor as unknown as ScriptedEditor | null;

/** Something that waits until the script has ended, however it does. */
export const whenScriptEnds = (action: () => void): void => scripted()?.addBuilderEndAction?.(action);

const named = { fonts: new Set<string>(), pictures: new Set<string>() };

/** A script never waits: what it names is loaded after it, and then the pages follow. */
function loadNamed(): void {
  const [fonts, pictures] = [[...named.fonts], [...named.pictures]];
  named.fonts.clear();
  named.pictures.clear();
  let isLater = false;
  if (fonts.length)
    scripted()?.runWithFonts?.(fonts, () => {
      if (isLater) scripted()?.onFontsArrived?.();
    });
  if (pictures.length)
    g_image_loader.LoadImagesWithCallback(pictures, () => scripted()?.logicDocument?.Redraw?.(-1, -1));
  isLater = true;
}

function remember(names: Set<string>, name: string): void {
  if (named.fonts.size + named.pictures.size === 0) whenScriptEnds(loadNamed);
  names.add(name);
}
export const LoadFont = (name: string): void => remember(named.fonts, name);
export const loadPicture = (url: string): void => remember(named.pictures, url);
