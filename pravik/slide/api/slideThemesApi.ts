import { methodsOf } from '../../common/base/methods.ts';
import { paintPage } from '../../word/view/PagePictures.ts';
import type { MasterSlide } from '../model/MasterSlide.ts';
import type { kwe_slides_api } from './kwe_slides_api.ts';

/** The themes of the file and their layouts: what slides are made after. */
export const slideThemesApi = methodsOf<kwe_slides_api>()({
  getThemeMasters(): readonly MasterSlide[] {
    return this.presentation?.slideMasters ?? [];
  },

  /** The themes whose layouts begin among the names of these, by their places there. */
  kwe_getThemesOfLayouts(): ReadonlyMap<number, number> {
    const masters = this.presentation?.getLayouts().map(({ Master }) => Master) ?? [];
    const starts = [...masters.entries()].filter(([index, master]) => master !== masters[index - 1]);
    return new Map(starts.map(([index, master]) => [index, this.getThemeMasters().indexOf(master as MasterSlide)]));
  },

  kwe_getThemeNames(): string[] {
    return this.getThemeMasters().map(({ Theme, cSld }) => Theme?.name || cSld.name || '');
  },
  /** The place of the shown slide's theme among them. */
  kwe_getCurrentThemeIndex(): number {
    const master = this.presentation?.getShownMaster();
    return master ? this.getThemeMasters().indexOf(master) : -1;
  },

  /** Paints a theme as its first layout shows it. */
  kwe_drawTheme(index: number, canvas: HTMLCanvasElement): void {
    const { presentation } = this;
    const layout = this.getThemeMasters()[index]?.sldLayoutLst[0];
    if (presentation && layout)
      paintPage(canvas, presentation, (graphics) => layout.draw(graphics, presentation.Width, presentation.Height));
  },

  /** Gives the chosen slides, or all of them, a theme by its place among the names. */
  kwe_changeTheme(index: number, isForAll: boolean): void {
    const { presentation } = this;
    const master = this.getThemeMasters()[index];
    if (presentation && master)
      presentation.applyMaster(master, isForAll ? presentation.Slides : this.getChosenSlides());
  },

  /** Gives all slides a format, in millimetres. */
  kwe_changeSlideSize(Width: number, Height: number): void {
    this.presentation?.changeSlideSize({ Width, Height });
  },

  /** The slide as a whole is meant, and nothing on it. */
  kwe_selectSlide(): void {
    this.presentation?.leaveText();
    this.presentation?.UpdateInterface();
  },

  /** Makes the chosen slides after another layout, by the place of that among the names. */
  kwe_changeLayout(index: number): void {
    const layout = this.presentation?.getLayouts()[index];
    if (layout) this.presentation!.changeLayout(layout, this.getChosenSlides());
  },
  kwe_getCurrentLayoutIndex(): number {
    const layout = this.getShownSlide()?.Layout;
    return layout ? this.presentation!.getLayouts().indexOf(layout) : -1;
  },
});
