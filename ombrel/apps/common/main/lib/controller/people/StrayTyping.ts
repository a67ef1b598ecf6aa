/** Who types doesn't look up at once. After such a pause he has seen where he is. */
const pauseMs = 2000;

const writingKeys = ['Enter', 'Tab', 'Backspace'];
/** What an input method or a keyboard on the screen makes of these is told later. */
const unknownKeys = ['Dead', 'Process', 'Unidentified'];

/**
 * Others may take away the place in which somebody is typing. What he types until he sees that would go to another place,
 * and in a sheet replace what a cell has there: it is kept for him instead.
 */
export class StrayTyping {
  private lastAt = Number.NEGATIVE_INFINITY;
  private caught: { words: string; tell: (() => void) | null } | null = null;

  constructor(private readonly page: HTMLElement) {
    addEventListener('keydown', (event) => this.onKey(event), true);
    addEventListener('pointerdown', () => (this.caught = null), true);
  }

  /** The place has gone. Should somebody be typing there, his first letter tells him, and all that he types is kept. */
  catch(tell: (wordsOf: () => string) => void): void {
    if (!this.isGoingOn) return;
    // With a space behind it, a number would be none.
    const caught = { words: '', tell: () => tell(() => caught.words.trimEnd()) };
    this.caught = caught;
  }

  /** Whether somebody is typing, and looks up only later. */
  get isGoingOn(): boolean {
    return performance.now() - this.lastAt <= pauseMs;
  }

  /** The whole document has gone under somebody's hands, who has pressed these keys since. */
  goOn(keys: readonly string[], tell: (wordsOf: () => string) => void): void {
    this.lastAt = performance.now();
    this.catch(tell);
    for (const key of keys) this.keep(key);
  }

  private keep(key: string): void {
    const { caught } = this;
    if (!caught) return;
    if (key === 'Backspace') caught.words = [...caught.words].slice(0, -1).join('');
    else caught.words += writingKeys.includes(key) ? ' ' : key;
    if (caught.words.trim()) this.tellOnce();
  }
  private tellOnce(): void {
    this.caught?.tell?.();
    if (this.caught) this.caught.tell = null;
  }

  private onKey(event: KeyboardEvent): void {
    const { key, target } = event;
    if (['Shift', 'AltGraph', 'CapsLock'].includes(key)) return;
    const isForLetter = (!event.ctrlKey && !event.metaKey) || event.getModifierState('AltGraph');
    const isHere = target instanceof Element && this.page.contains(target) && !target.closest('.kwe-window');
    const isUnknown = event.isComposing || unknownKeys.includes(key);
    if (!isHere || !isForLetter || !(isUnknown || [...key].length === 1 || writingKeys.includes(key))) {
      this.caught = null;
      return;
    }
    if (!this.isGoingOn) this.caught = null;
    this.lastAt = performance.now();
    if (!this.caught) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (!isUnknown) {
      this.keep(key);
      return;
    }
    (target as HTMLElement).blur();
    this.tellOnce();
  }
}
