/** What holds a picture; `data-unseen` says which. */
type Picture = Element & HTMLOrSVGElement;

/** Draws the pictures of a gallery when they come into sight: most of a long one never do. */
export class SeenPictures {
  readonly #observer: IntersectionObserver;
  #places: readonly Picture[] = [];

  constructor(
    private readonly root: HTMLElement,
    /** Gets the places that were seen together, from the first on. */
    paint: (places: readonly Picture[]) => void,
  ) {
    this.#observer = new IntersectionObserver(
      (entries) => {
        const seen = entries.flatMap(({ isIntersecting, target }) => (isIntersecting ? [target as Picture] : []));
        if (seen.length) paint(seen);
        for (const place of seen) {
          this.#observer.unobserve(place);
          delete place.dataset['unseen'];
        }
      },
      { rootMargin: '100px' },
    );
  }

  /** To be called when the gallery opens, and when it has other items: their places have the attribute `data-unseen`. */
  follow(): void {
    for (const place of this.#places) if (!place.isConnected) this.#observer.unobserve(place);
    this.#places = [...this.root.querySelectorAll<Picture>('[data-unseen]')];
    for (const place of this.#places) this.#observer.observe(place);
  }
}
