import type { RendererFont } from '../types.ts';
import type { CMetafile } from './CMetafile.ts';

// What recorded pages ask of the fonts around them.

/** What a font request came to: the family that serves it, and how characters are replaced where it is a substitute. */
export interface FontOrigin {
  Name: string;
  Replace: object | null;
}

/** Finds the family that serves a font name. */
export interface FontApplication {
  GetFontInfo(name: string, style: number, origin: FontOrigin): { Name: string };
  GetReplaceGlyph(code: number, replacement: object): number;
}

/** Takes every font by the name it is asked for. */
export const fontsByName: FontApplication = {
  GetFontInfo(name, _style, origin) {
    origin.Name = name;
    origin.Replace = null;
    return { Name: name };
  },
  GetReplaceGlyph: (code) => code,
};

/** Chooses fonts by the characters that are drawn, and gives them to the page that it is attached to. */
export interface FontPicker {
  Metafile: CMetafile | null;
  SetFont(font: RendererFont): void;
  FillTextCode(code: number): void;
}
