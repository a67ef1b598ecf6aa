import type { FontApplication } from '../../fonts/types.ts';
import type { RendererFont } from '../types.ts';
import type { CMetafile } from './CMetafile.ts';

/** Takes every font by the name it is asked for: where no fonts were set up, nobody knows better. */
export const fontsByName: Pick<FontApplication, 'GetFontInfo' | 'GetReplaceGlyph'> = {
  GetFontInfo(name, _style, origin) {
    origin.Name = name;
    origin.Replace = null;
    return { Name: name };
  },
  GetReplaceGlyph: (code) => code,
};

/** Chooses fonts by the characters that are drawn, and gives them to the page that it is attached to. */
export interface PrintFontPicker {
  Metafile: CMetafile | null;
  SetFont(font: RendererFont): void;
  FillTextCode(code: number): void;
}
