import type { Workbook } from '../workbook/Workbook.ts';
import { make } from './make.ts';

/** The sheets of a workbook by their names. Hidden ones have no tab. */
export class SheetTabs {
  private readonly bar: HTMLElement;
  private tabs = new Map<number, HTMLElement>();

  constructor(
    parent: HTMLElement,
    private readonly onChoose: (index: number) => void,
  ) {
    const style = 'display:flex;overflow-x:auto;flex:none;height:30px;background:#f5f5f5;border-top:1px solid #c8c8c8';
    this.bar = make('div', `${style};scrollbar-width:none`, parent);
    this.bar.setAttribute('role', 'tablist');
  }

  fill({ aWorksheets }: Workbook): void {
    this.bar.replaceChildren();
    this.tabs = new Map();
    for (const [index, sheet] of aWorksheets.entries()) {
      if (sheet.getHidden()) continue;
      const style = 'border:0;border-right:1px solid #c8c8c8;padding:0 14px;background:none;font:13px Arial,sans-serif';
      const tab = make('button', `${style};white-space:nowrap;color:#444`, this.bar);
      tab.type = 'button';
      tab.setAttribute('role', 'tab');
      tab.textContent = sheet.getName();
      tab.addEventListener('click', () => this.onChoose(index));
      this.tabs.set(index, tab);
    }
  }

  select(chosen: number): void {
    for (const [index, tab] of this.tabs) {
      const isChosen = index === chosen;
      tab.setAttribute('aria-selected', String(isChosen));
      tab.style.background = isChosen ? '#ffffff' : 'none';
      tab.style.fontWeight = isChosen ? 'bold' : 'normal';
      if (isChosen) tab.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    }
  }
}
