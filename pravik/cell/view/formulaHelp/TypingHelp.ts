import { SpeechWorker } from '../../../common/view/speech/CWorkerSpeech.ts';
import { SpeechWorkerCommands } from '../../../common/view/speech/descriptions.ts';
import { make } from '../make.ts';
import { argumentSeparator } from './formulaParts.ts';
import { argumentsUpTo, type FunctionHelp } from './functionHelp.ts';

/** Something that the typed word may become. */
export interface Choice {
  readonly name: string;
  readonly text: string;
  /** What is typed when it is chosen, and how far behind its end the caret then stands. */
  readonly inserted: string;
}

const mostShown = 100;
const gap = 3;
const boxStyle =
  'position:absolute;display:none;z-index:12;box-sizing:border-box;max-width:min(420px,calc(100% - 8px));overflow:auto;overscroll-behavior:contain;' +
  'border:1px solid #c8c8c8;border-radius:4px;background:#fff;color:#222;font:13px/1.4 Arial,sans-serif;box-shadow:0 2px 8px rgba(0,0,0,.2)';

/** What stands below a formula while it is typed: the words that it may go on with, or the arguments of the function. */
export class TypingHelp {
  private readonly box: HTMLElement;
  private choices: readonly Choice[] = [];
  private place = 0;
  /** Somebody has gone through the list: Enter takes what is marked there. */
  hasMoved = false;

  constructor(
    private readonly root: HTMLElement,
    private readonly grid: HTMLElement,
    private readonly listener: { choose(choice: Choice): void; fix(): void },
  ) {
    this.box = make('div', boxStyle, root);
    this.box.className = 'formula-help';
    // The formula goes on being typed.
    this.box.addEventListener('mousedown', (event) => event.preventDefault());
    this.box.addEventListener('click', ({ target }) => {
      const item = (target as Element).closest<HTMLElement>('[data-place]');
      const choice = item && this.choices[Number(item.dataset.place)];
      if (choice) listener.choose(choice);
    });
  }

  get chosen(): Choice | null {
    return this.choices[this.place] ?? null;
  }

  hide(): void {
    this.choices = [];
    this.box.style.display = 'none';
  }

  showChoices(field: HTMLElement, choices: readonly Choice[]): void {
    const isSame =
      choices.length === this.choices.length && choices.every(({ name }, at) => name === this.choices[at]!.name);
    if (!isSame) {
      this.choices = choices.slice(0, mostShown);
      this.place = 0;
      this.hasMoved = false;
      this.box.replaceChildren();
      this.box.setAttribute('role', 'listbox');
      this.box.style.pointerEvents = '';
      for (const [index, { name, text }] of this.choices.entries()) {
        const item = make('div', 'padding:5px 10px;cursor:pointer', this.box);
        item.setAttribute('role', 'option');
        item.dataset.place = String(index);
        make('b', 'font-weight:600', item).textContent = name;
        if (text) make('div', 'color:#666;font-size:12px', item).textContent = text;
      }
      this.mark();
    }
    this.putBelow(field);
  }

  /** Marks the next choice, or the one before. */
  move(step: number): void {
    const { length } = this.choices;
    this.place = (this.place + step + length) % length;
    this.hasMoved = true;
    this.mark();
    const { name, text } = this.choices[this.place]!;
    SpeechWorker.speech(SpeechWorkerCommands.Text, { text: `${name} ${text}`.trim() });
  }

  private mark(): void {
    for (const [index, item] of Array.from(this.box.children).entries()) {
      const isMarked = index === this.place;
      item.setAttribute('aria-selected', String(isMarked));
      (item as HTMLElement).style.background = isMarked ? '#d6e3f8' : '';
      if (isMarked) item.scrollIntoView({ block: 'nearest' });
    }
  }

  /**
   * Shows the arguments of a function, the present one in bold letters. Fingers have no key that fixes a reference, but a
   * button here.
   */
  showCall(
    field: HTMLElement,
    help: FunctionHelp | null,
    argument: number,
    canFix: boolean,
    isRightToLeft = false,
  ): void {
    this.choices = [];
    const { box } = this;
    // Cells that lie below can be clicked.
    box.style.pointerEvents = canFix ? '' : 'none';
    const line = make(
      'div',
      'display:flex;align-items:center;gap:10px;padding:5px 10px',
      document.createElement('div'),
    );
    if (help) {
      const words = make('div', 'flex:1', line);
      words.append(`${help.name}(`);
      for (const [index, name] of argumentsUpTo(help, argument).entries()) {
        if (index > 0) words.append(`${argumentSeparator()} `);
        make(index === argument ? 'b' : 'span', '', words).textContent = name;
      }
      words.append(')');
      make('div', 'color:#666;font-size:12px', words).textContent = help.text;
    }
    if (canFix) {
      const style =
        'flex:none;width:40px;height:36px;border:1px solid #c8c8c8;border-radius:4px;background:#f5f5f5;color:#222;font:16px Arial,sans-serif';
      const button = make('button', style, line);
      button.type = 'button';
      button.textContent = '$';
      button.addEventListener('click', () => this.listener.fix());
    }
    box.setAttribute('role', 'status');
    // What is there anew would be read once more at every key.
    if (!box.firstChild?.isEqualNode(line)) box.replaceChildren(line);
    // Fingers need the cells around the formula, to name them.
    if (canFix) this.putAtEnd(field);
    else this.putBelow(field);
    // Of a formula above the cells, it leaves the first columns in sight: people name their cells.
    const { top, width } = this.grid.getBoundingClientRect();
    if (!canFix && !isRightToLeft && field.getBoundingClientRect().bottom <= top)
      box.style.left = `${Math.max(4, width - box.offsetWidth - 16)}px`;
  }

  /** At the lower end of the cells, or at the upper one where the field is below. */
  private putAtEnd(field: HTMLElement): void {
    const { box, root, grid } = this;
    const frame = root.getBoundingClientRect();
    const { top, bottom } = grid.getBoundingClientRect();
    Object.assign(box.style, { display: 'block', maxHeight: '', left: '4px' });
    const low = bottom - box.offsetHeight - gap;
    const isFree = field.getBoundingClientRect().bottom < low;
    box.style.top = `${(isFree ? low : top + gap) - frame.top}px`;
  }

  /** Below the field or, where there is more room, above it. */
  private putBelow(field: HTMLElement): void {
    const { box, root } = this;
    const frame = root.getBoundingClientRect();
    const { left, top, bottom } = field.getBoundingClientRect();
    const below = frame.bottom - bottom - 2 * gap;
    const above = top - frame.top - 2 * gap;
    Object.assign(box.style, { display: 'block', maxHeight: '', left: '0' });
    const isBelow = below >= Math.min(box.offsetHeight, 160) || below >= above;
    box.style.maxHeight = `${Math.max(40, Math.min(260, isBelow ? below : above))}px`;
    const at = isBelow ? bottom - frame.top + gap : top - frame.top - gap - box.offsetHeight;
    box.style.top = `${at}px`;
    box.style.left = `${Math.max(4, Math.min(left - frame.left, frame.width - box.offsetWidth - 4))}px`;
  }
}
