import { g_fontApplication } from '../base/globals.ts';
import { methodsOf } from '../base/methods.ts';
import type { CFontSelect } from '../fonts/selection/CFontSelect.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

/** What people choose symbols from. */
export const symbolApi = methodsOf<EditorApiBase>()({
  /** All faces of all fonts that there are. */
  pluginMethod_GetFontList(): readonly CFontSelect[] {
    return g_fontApplication?.g_fontSelections?.List ?? [];
  },
});
