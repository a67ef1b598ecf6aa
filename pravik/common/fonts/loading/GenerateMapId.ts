import type { CGlobalFontLoader } from './CGlobalFontLoader.ts';

/** The key under which font managers keep a face, for a family of the editor's font loader; none for an unknown one. */
export function GenerateMapId(
  api: { readonly FontLoader: Pick<CGlobalFontLoader, 'fontFiles' | 'fontInfos' | 'map_font_index'> },
  name: string,
  style: number,
  size: number,
): string {
  const { fontFiles, fontInfos, map_font_index } = api.FontLoader;
  const info = fontInfos[map_font_index[name] ?? -1];
  if (!info) return '';
  const { index, faceIndex, needB, needI } = info.GetNeedInfo(style);
  return `${fontFiles[index]!.Id}${faceIndex}${size}${needB ? 'nbold' : ''}${needI ? 'nitalic' : ''}`;
}
