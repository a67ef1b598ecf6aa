import {
  addText,
  type HeaderLook,
  type HeaderRun,
  lengthOfRun,
  plainLook,
  readHeaderRuns,
  replaceRuns,
  usualHeaderSize,
  writeHeaderRuns,
} from '#pravik/cell/pages/headerRuns.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';

export interface HeaderTextOptions {
  readonly el: HTMLElement;
  readonly label: string;
  /** What codes stand for, as people read it. */
  readonly names: Readonly<Record<string, string | undefined>>;
  colorOf(code: string): string;
  /** Somebody is at this text now. */
  onReach(text: HeaderText): void;
}

/** Shows nothing, and lets the browser put its cursor where there are no letters yet. */
const nothing = '\u200B';

/** One part of a header or footer, in which people write. What stands for something of the page is one letter to them. */
export class HeaderText {
  readonly #options: HeaderTextOptions;
  readonly #el: HTMLElement;
  #source = '';
  #isChanged = false;
  /** What was selected when the focus left. */
  #selected: readonly [start: number, end: number] = [0, 0];
  /** How letters look where there are none yet. */
  #usualLook = plainLook;

  constructor(options: HeaderTextOptions) {
    const { el, label } = options;
    this.#options = options;
    this.#el = el;
    el.setAttribute('role', 'textbox');
    el.setAttribute('aria-multiline', 'true');
    el.setAttribute('aria-label', label);
    el.tabIndex = 0;
    try {
      el.contentEditable = 'plaintext-only';
    } catch {
      el.contentEditable = 'true';
    }
    el.addEventListener('input', () => {
      this.#isChanged = true;
      el.toggleAttribute('data-empty', this.#read().length === 0);
    });
    // In a dialog, Enter is for the button.
    el.addEventListener('keydown', (event) => {
      if (event.key === 'Enter') event.stopPropagation();
    });
    // A click on the hint of an empty part leaves the cursor where it was, so that letters would go nowhere.
    el.addEventListener('pointerup', () => {
      if (!el.contains(getSelection()?.anchorNode ?? null)) this.#select(0, 0);
    });
    for (const type of ['focus', 'keyup', 'pointerup']) el.addEventListener(type, () => options.onReach(this));
    el.addEventListener('blur', () => {
      this.#selected = this.#readSelection();
    });
  }

  /** The text with its codes. One that nobody has changed stays as it came. */
  get source(): string {
    return this.#isChanged ? writeHeaderRuns(this.#read()) : this.#source;
  }
  set source(source: string) {
    this.#source = source;
    this.#isChanged = false;
    this.#usualLook = plainLook;
    this.#selected = [0, 0];
    this.#show(readHeaderRuns(source));
  }

  /** How the first selected letter looks, or the one before the cursor. */
  get look(): HeaderLook {
    const [start, end] = this.#selection;
    const runs = this.#read();
    const [from, to] = start === end ? [Math.max(start - 1, 0), Math.max(start, 1)] : [start, end];
    let look = runs[0]?.look ?? this.#usualLook;
    replaceRuns(runs, from, to, (between) => {
      look = between[0]?.look ?? look;
      return between;
    });
    return look;
  }

  /** Changes the look of what is selected; where that is nothing, of the whole text. */
  changeLook(change: Partial<HeaderLook>): void {
    const [start, end] = this.#selection;
    const runs = this.#read();
    const length = runs.reduce((sum, run) => sum + lengthOfRun(run), 0);
    if (length === 0) this.#usualLook = { ...this.look, ...change };
    const [from, to] = start === end ? [0, length] : [start, end];
    const next = replaceRuns(runs, from, to, (between) =>
      between.map((run) => ({ ...run, look: { ...run.look, ...change } })),
    );
    this.#put(next, start, end);
  }

  /** Writes in place of what is selected. */
  insert(run: Omit<HeaderRun, 'look'>): void {
    const [start, end] = this.#selection;
    const added = { ...run, look: this.look };
    const next = replaceRuns(this.#read(), start, end, () => [added]);
    const place = start + lengthOfRun(added);
    this.#put(next, place, place);
  }

  #put(runs: readonly HeaderRun[], start: number, end: number): void {
    this.#isChanged = true;
    this.#show(runs);
    this.#selected = [start, end];
    this.#el.focus();
    this.#select(start, end);
  }

  #cssOf({ name, size, isBold, isItalic, isStruck, underline, shift, color }: HeaderLook): string {
    const lines = [underline && 'underline', isStruck && 'line-through'].filter(Boolean).join(' ');
    const hex = color && this.#options.colorOf(color);
    return [
      name && `font-family:"${name.replace(/["\\;]/g, '')}"`,
      size && `font-size:${size}pt`,
      isBold && 'font-weight:bold',
      isItalic && 'font-style:italic',
      lines && `text-decoration:${lines}${underline === 2 ? ' double' : ''}`,
      shift && `vertical-align:${shift > 0 ? 'super' : 'sub'};font-size:${(size ?? usualHeaderSize) * 0.7}pt`,
      hex && `color:#${hex}`,
    ]
      .filter(Boolean)
      .join(';');
  }

  #show(runs: readonly HeaderRun[]): void {
    this.#el.toggleAttribute('data-empty', runs.length === 0);
    const { names } = this.#options;
    // A line break at the end is seen with something behind it.
    const end = runs.at(-1)?.text.endsWith('\n') ? '\n' : '';
    const shown = runs.length > 0 ? runs : [{ text: nothing, look: this.#usualLook }];
    this.#el.innerHTML = String(
      html`${shown.map(({ text, code, look }: HeaderRun, place) => {
        const own = html`data-look="${JSON.stringify(look)}" style="${this.#cssOf(look)}"`;
        const name = code && names[code[0]!];
        if (code === undefined) return html`<span ${own}>${text}${place === shown.length - 1 && end}</span>`;
        return html`<span ${own} data-code="${code}" contenteditable="false">${name ? `[${name}]` : ''}</span>`;
      })}`,
    );
  }

  /** The text as it stands there, whatever the browser has made of the elements. */
  #read(): HeaderRun[] {
    const runs: HeaderRun[] = [];
    const walk = (node: Node, around: HeaderLook): void => {
      for (const child of node.childNodes) {
        // What is typed behind a field stands beside it, and looks like it.
        if (child instanceof Text)
          addText(runs, child.data.replaceAll(nothing, ''), node === this.#el ? (runs.at(-1)?.look ?? around) : around);
        if (!(child instanceof HTMLElement)) continue;
        const { look: said, code } = child.dataset;
        const look = said ? (JSON.parse(said) as HeaderLook) : around;
        if (code !== undefined) runs.push({ text: '', code, look });
        else if (child.tagName === 'BR') addText(runs, '\n', around);
        else {
          if (child.tagName === 'DIV' && runs.length > 0) addText(runs, '\n', around);
          walk(child, look);
        }
      }
    };
    walk(this.#el, this.#usualLook);
    const last = runs.at(-1);
    // The last break is there for the browser.
    if (last?.text.endsWith('\n')) runs[runs.length - 1] = { ...last, text: last.text.slice(0, -1) };
    return runs.filter(({ text, code }) => text || code !== undefined);
  }

  get #selection(): readonly [start: number, end: number] {
    return document.activeElement === this.#el ? this.#readSelection() : this.#selected;
  }

  #readSelection(): [start: number, end: number] {
    const selection = getSelection();
    const range = selection?.rangeCount ? selection.getRangeAt(0) : null;
    if (!range || !this.#el.contains(range.commonAncestorContainer)) return [...this.#selected];
    const lengthTo = (node: Node, offset: number): number => {
      const before = document.createRange();
      before.setStart(this.#el, 0);
      before.setEnd(node, offset);
      const part = before.cloneContents();
      const codes = part.querySelectorAll('[data-code]');
      for (const code of codes) code.textContent = '';
      const letters = (part.textContent ?? '').replaceAll(nothing, '').length;
      return letters + codes.length + part.querySelectorAll('br').length;
    };
    return [lengthTo(range.startContainer, range.startOffset), lengthTo(range.endContainer, range.endOffset)];
  }

  #select(start: number, end: number): void {
    const placeOf = (wanted: number): [Node, number] => {
      let rest = wanted;
      const children = [...this.#el.childNodes];
      for (const [place, child] of children.entries()) {
        const isCode = child instanceof HTMLElement && child.dataset['code'] !== undefined;
        const text = child.firstChild;
        const length = isCode ? 1 : (child.textContent ?? '').replaceAll(nothing, '').length;
        if (rest <= length && !isCode && text) return [text, Math.min(rest, (text as Text).length)];
        if (rest <= length && isCode) return [this.#el, place + (rest > 0 ? 1 : 0)];
        rest -= length;
      }
      return [this.#el, children.length];
    };
    getSelection()?.setBaseAndExtent(...placeOf(start), ...placeOf(end));
  }
}
