/** How far the fonts and pictures of a document are that is being opened. */
export class OpeningProgress {
  private readonly fonts = { loaded: 0, count: 0 };
  private readonly images = { loaded: 0, count: 0 };

  constructor(private readonly onStep: (progress: OpeningProgress) => void) {}

  /**
   * Both numbers replace the earlier ones, so the caller passes totals.
   */
  setFonts(loaded: number, count: number): void {
    Object.assign(this.fonts, { loaded, count });
    this.onStep(this);
  }
  /**
   * Adds to the count: 3 and then 2 make 5. Nobody is told before the next step.
   */
  expectImages(count: number): void {
    this.images.count += count;
  }
  onImage(): void {
    this.images.loaded++;
    this.onStep(this);
  }

  /**
   * Arrow functions keep their object even when they are handed on as bare callbacks.
   */
  kwe_getCurrentFont = (): number => this.fonts.loaded;
  kwe_getFontsCount = (): number => this.fonts.count;
  kwe_getCurrentImage = (): number => this.images.loaded;
  kwe_getImagesCount = (): number => this.images.count;
}
