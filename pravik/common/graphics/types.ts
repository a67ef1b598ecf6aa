// What the renderers ask of the text and theme records that they are given.

export interface FontReference {
  Name: string;
  Index: number;
}

/** A font as a whole: the argument of `SetFont`. */
export interface RendererFont {
  FontFamily: FontReference;
  FontSize: number;
  Bold: boolean;
  Italic: boolean;
}

/** The font of a slot. It has no name where it is what differing fonts have in common. */
export interface SlotFontReference {
  Name: string | undefined;
  Index: number;
}

export interface RendererFontSlots {
  Ascii?: SlotFontReference | null | undefined;
  EastAsia?: SlotFontReference | null | undefined;
  HAnsi?: SlotFontReference | null | undefined;
  CS?: SlotFontReference | null | undefined;
}

/** Character properties, as far as a renderer or the text measurer reads them. */
export interface RendererTextPr {
  RFonts: RendererFontSlots;
  FontSize?: number | undefined;
  FontSizeCS?: number | undefined;
  Bold?: boolean | undefined;
  Italic?: boolean | undefined;
  BoldCS?: boolean | undefined;
  ItalicCS?: boolean | undefined;
  Spacing?: number | undefined;
  ReplaceThemeFonts?(scheme: ThemeFonts): void;
  Copy?(): RendererTextPr;
}

/** The font scheme of a theme: turns a reference to a theme font into the font's name. */
export interface ThemeFonts {
  checkFont(name: string | undefined): string;
}

export interface RendererTheme {
  themeElements: { fontScheme: ThemeFonts };
}

/** The part of a picture that is shown, its edges in percent of the picture's size. */
export interface CropRect {
  l?: number | null | undefined;
  t?: number | null | undefined;
  r?: number | null | undefined;
  b?: number | null | undefined;
}

export interface Rect {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** A gradient as the shape painter gives it to a renderer. */
export interface BrushGradient {
  colors: readonly { pos: number; color: { RGBA: { R: number; G: number; B: number; A: number } } }[];
}

export interface GradientPoints {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
  r0?: number;
  r1?: number;
}
