/** How words are divided at the ends of lines, as the interface sees it. */
export class AutoHyphenationSettings {
  AutoHyphenation = false;
  /** Of so many lines below each other no more end with a hyphen; 0 for any number. */
  HyphenationLimit = 0;
  /** The gap at the end of a line that needs no hyphen, in twips. */
  HyphenationZone = 0;
  HyphenateCaps = true;

  isAutoHyphenation(): boolean {
    return this.AutoHyphenation;
  }
  setAutoHyphenation(isOn: boolean): void {
    this.AutoHyphenation = isOn;
  }
  getHyphenationLimit(): number {
    return this.HyphenationLimit;
  }
  setHyphenationLimit(lines: number): void {
    this.HyphenationLimit = lines;
  }
  getHyphenationZone(): number {
    return this.HyphenationZone;
  }
  setHyphenationZone(twips: number): void {
    this.HyphenationZone = twips;
  }
  isHyphenateCaps(): boolean {
    return this.HyphenateCaps;
  }
  setHyphenateCaps(isOn: boolean): void {
    this.HyphenateCaps = isOn;
  }
}
