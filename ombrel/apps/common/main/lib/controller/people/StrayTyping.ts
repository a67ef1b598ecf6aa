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
    if (performance.now() - this.lastAt > pauseMs) return;
    // With a space behind it, a number would be none.
    const caught = { words: '', tell: () => tell(() => caught.words.trimEnd()) };
    this.caught = caught;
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
    const now = performance.now();
    if (now - this.lastAt > pauseMs) this.caught = null;
    this.lastAt = now;
    const { caught } = this;
    if (!caught) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (isUnknown) (target as HTMLElement).blur();
    else if (key === 'Backspace') caught.words = [...caught.words].slice(0, -1).join('');
    else caught.words += writingKeys.includes(key) ? ' ' : key;
    if (!isUnknown && !caught.words.trim()) return;
    caught.tell?.();
    caught.tell = null;
  }
}
