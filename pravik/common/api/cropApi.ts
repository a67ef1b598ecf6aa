import { methodsOf } from '../base/methods.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

/** Pictures are cropped. What the person sees is written when that ends, which every other command brings about. */
export const cropApi = methodsOf<EditorApiBase>()({
  sync_CropState(end: (() => void) | null): void {
    this.endCrop = end;
  },

  /** Whether what is selected is a picture that can be cropped. */
  kwe_canEditCrop(): boolean {
    return (this.getGraphicController()?.getObjectForCrop() ?? null) !== null;
  },
  /** Shows the whole picture behind its frame, with handles. */
  kwe_startCrop(): boolean {
    return (this.getGraphicController()?.startImageCrop() ?? null) !== null;
  },
  /** Takes over what is seen. */
  kwe_endCrop(): void {
    this.getGraphicController()?.endImageCrop();
  },
  /** The frame shows all of the picture. */
  kwe_cropFit(): boolean {
    return this.getGraphicController()?.cropFit() ?? false;
  },
  /** The picture covers the whole frame. */
  kwe_cropFill(): boolean {
    return this.getGraphicController()?.cropFill() ?? false;
  },
  /** The frame becomes as large as the picture lets it, with this height for a width of 1. */
  kwe_setCropAspect(aspect: number): boolean {
    return this.getGraphicController()?.setCropAspect(aspect) ?? false;
  },
});
