import { translateManager } from '../../common/base/translateManager.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { make } from './make.ts';
import { longPressMs } from './SheetPointer.ts';

/** What people do with the tabs. */
export interface TabListener {
  /** With Shift, the sheet is the end of several. */
  choose(index: number, isEnd: boolean): void;
  openMenu(index: number, x: number, y: number): void;
  rename(index: number): void;
  add(): void;
}

const barStyle = 'display:flex;flex:none;min-height:32px;background:#f5f5f5;border-top:1px solid #c8c8c8';
const buttonStyle = 'border:0;border-right:1px solid #c8c8c8;padding:0 14px;background:none;font:13px Arial,sans-serif';

/** The keys of the interface lead here, too. */
const hint = { hint: '0', hintDirection: 'top' };

/** The sheets of a workbook by their names. Hidden ones have no tab. */
export class SheetTabs {
  private readonly bar: HTMLElement;
  private readonly list: HTMLElement;
  /** Those that lead to the tabs for which there is no room. Fingers move the tabs themselves. */
  private readonly arrows: readonly HTMLButtonElement[];
  private readonly addButton: HTMLButtonElement;
  private tabs = new Map<number, HTMLElement>();
  /** What the tabs say, one after the other. */
  private shown = '';
  private chosen = -1;
  private workbook: Workbook | null = null;

  constructor(
    parent: HTMLElement,
    private readonly listener: TabListener,
  ) {
    const bar = make('div', barStyle, parent);
    this.bar = bar;
    this.arrows = [this.makeArrow('‹', 'Earlier sheets', -1), this.makeArrow('›', 'Further sheets', 1)];
    this.list = make('div', 'display:flex;overflow-x:auto;min-width:0;scrollbar-width:none', bar);
    this.list.setAttribute('role', 'tablist');
    this.list.addEventListener('wheel', (event) => this.turn(event), { passive: false });
    this.list.addEventListener('scroll', () => this.showArrows());
    new ResizeObserver(() => this.showArrows()).observe(this.list);
    this.addButton = make('button', `${buttonStyle};font-size:18px;color:#444;flex:none`, bar);
    this.addButton.type = 'button';
    this.addButton.textContent = '+';
    this.addButton.title = translateManager.getValue('Add a sheet');
    this.addButton.setAttribute('aria-label', this.addButton.title);
    Object.assign(this.addButton.dataset, hint);
    this.addButton.addEventListener('click', () => listener.add());
  }

  private makeArrow(sign: string, name: string, step: 1 | -1): HTMLButtonElement {
    const arrow = make('button', `${buttonStyle};padding:0 9px;font-size:18px;color:#444;flex:none`, this.bar);
    arrow.type = 'button';
    arrow.hidden = true;
    arrow.textContent = sign;
    arrow.title = translateManager.getValue(name);
    arrow.setAttribute('aria-label', arrow.title);
    arrow.addEventListener('click', () => {
      this.list.scrollBy({ left: step * 0.7 * this.list.clientWidth, behavior: 'smooth' });
    });
    return arrow;
  }

  /** A wheel that turns in one direction only moves the tabs, too. */
  private turn(event: WheelEvent): void {
    if (event.deltaX || event.ctrlKey) return;
    event.preventDefault();
    this.list.scrollLeft += event.deltaY;
  }

  private showArrows(): void {
    const { scrollLeft, scrollWidth, clientWidth } = this.list;
    const isAny = matchMedia('(pointer: fine)').matches && scrollWidth > clientWidth + 1;
    const [earlier, further] = this.arrows;
    for (const arrow of this.arrows) arrow.hidden = !isAny;
    earlier!.disabled = Math.abs(scrollLeft) < 1;
    further!.disabled = Math.abs(scrollLeft) + clientWidth > scrollWidth - 1;
  }

  /** Where a keyboard leaves a phone on its side little room, the cells take that of the tabs, unless those are needed. */
  place(areNeeded: boolean): void {
    const isLow = matchMedia('(pointer: coarse) and (height < 260px)').matches;
    this.bar.style.display = isLow && !areNeeded ? 'none' : 'flex';
  }

  fill(workbook: Workbook, canEdit: boolean): void {
    const { aWorksheets } = workbook;
    const { scrollLeft } = this.list;
    if (workbook !== this.workbook) this.chosen = -1;
    this.workbook = workbook;
    this.addButton.style.display = canEdit ? '' : 'none';
    const colorOf = (sheet: Worksheet): string => {
      const color = sheet.sheetPr?.TabColor;
      return color ? `rgb(${color.getR()},${color.getG()},${color.getB()})` : '';
    };
    const shown = JSON.stringify(aWorksheets.map((sheet) => !sheet.getHidden() && [sheet.getName(), colorOf(sheet)]));
    // Others change cells all the time: somebody may be pressing a tab, or have moved the tabs.
    if (shown === this.shown) return;
    this.shown = shown;
    this.list.replaceChildren();
    this.tabs = new Map();
    for (const [index, sheet] of aWorksheets.entries()) {
      if (sheet.getHidden()) continue;
      const tab = make('button', `${buttonStyle};white-space:nowrap;color:#444;touch-action:manipulation`, this.list);
      tab.type = 'button';
      tab.setAttribute('role', 'tab');
      Object.assign(tab.dataset, hint);
      tab.textContent = sheet.getName();
      const color = colorOf(sheet);
      if (color) tab.style.boxShadow = `inset 0 -3px ${color}`;
      this.listen(tab, index);
      this.tabs.set(index, tab);
    }
    this.list.scrollLeft = scrollLeft;
    this.showArrows();
  }

  private listen(tab: HTMLElement, index: number): void {
    const { listener } = this;
    let isTouch = false;
    let pressedAt = 0;
    tab.addEventListener('pointerdown', ({ pointerType, timeStamp }) => {
      isTouch = pointerType === 'touch';
      pressedAt = timeStamp;
    });
    tab.addEventListener('click', (event) => {
      const isAgain = index === this.chosen;
      if (!isAgain) listener.choose(index, event.shiftKey);
      if (!isTouch || !(isAgain || event.timeStamp - pressedAt > longPressMs)) return;
      // A finger that rests on a sheet, or taps the open one again, asks for its menu. The page closes menus at each click
      // that it hears of.
      event.stopPropagation();
      listener.openMenu(index, event.clientX, event.clientY);
    });
    tab.addEventListener('dblclick', () => {
      if (!isTouch) listener.rename(index);
    });
    tab.addEventListener('contextmenu', (event) => {
      event.preventDefault();
      listener.choose(index, false);
      listener.openMenu(index, event.clientX, event.clientY);
    });
  }

  select(chosen: number, end = chosen): void {
    const isNew = chosen !== this.chosen;
    this.chosen = chosen;
    for (const [index, tab] of this.tabs) {
      const isChosen = index === chosen;
      tab.setAttribute('aria-selected', String(isChosen));
      const isMarked = index >= Math.min(chosen, end) && index <= Math.max(chosen, end);
      tab.style.background = isMarked ? '#ffffff' : 'none';
      tab.style.fontWeight = isChosen ? 'bold' : 'normal';
      if (isChosen && isNew) tab.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    }
  }
}
