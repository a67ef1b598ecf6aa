// The spreadsheet editor's way to its engine.

import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { Kwe, publishNamespaces } from '#pravik/common/base/namespaces.ts';
import { engineLoader } from '../../../common/main/lib/core/engine.ts';
import { type PaletteThemeColor, ThemeColor } from '../../../common/main/lib/util/ThemeColor.ts';

/** The engine's API object as the editor uses it. */
export type Api = kwe_spreadsheet_api;

/** The colours of the workbook's theme, as palettes take them. */
export const themeColorsOf = (api: Api): PaletteThemeColor[] =>
  api
    .kwe_getThemeColors()
    .map(({ r, g, b }, effectId) => ({ color: ThemeColor.getHexColor(r, g, b).toUpperCase(), effectId }));

export const loadEngine = engineLoader(async (): Promise<typeof kwe_spreadsheet_api> => {
  await Promise.all([
    import('#pravik/common/index.ts'),
    import('#pravik/word/index.ts'),
    import('#pravik/cell/index.ts'),
    import('#pravik/cell/api/index.ts'),
  ]);
  publishNamespaces(window);
  return Kwe.kwe_spreadsheet_api;
});
