/*
 * Holds a font name for each of four slots, taken as given or passed through a theme's scheme;
 * either way all four are overwritten.
 */
import type { FontReference, RendererFontSlots, SlotFontReference, ThemeFonts } from './types.ts';

/**
 * Makes a new object per slot because set writes into them: a shared one would leave every slot
 * with the CS name.
 */
const empty = (): FontReference => ({ Name: 'Empty', Index: -1 });

/** The fonts of the four slots of a renderer, theme fonts resolved. */
export class CGrRFonts {
  Ascii = empty();
  EastAsia = empty();
  HAnsi = empty();
  CS = empty();

  private set(nameOf: (font: SlotFontReference | null | undefined) => string, fonts: RendererFontSlots): void {
    for (const slot of ['Ascii', 'EastAsia', 'HAnsi', 'CS'] as const) {
      this[slot].Name = nameOf(fonts[slot]);
      this[slot].Index = -1;
    }
  }

  fromRFonts(fonts: RendererFontSlots): void {
    this.set((font) => font?.Name ?? 'Empty', fonts);
  }

  checkFromTheme(scheme: ThemeFonts, fonts: RendererFontSlots): void {
    this.set((font) => scheme.checkFont(font?.Name), fonts);
  }
}
