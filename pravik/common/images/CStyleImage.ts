/** The picture of something that people choose. */
export class CStyleImage {
  constructor(
    private readonly name: string,
    private readonly image: string,
  ) {}
  /** What it shows: the number of a style, from 1 on, or that of a diagram. */
  kwe_getName(): string {
    return this.name;
  }
  /** Its address. */
  kwe_getImage(): string {
    return this.image;
  }
}
