import { XmlElement, xml } from '../xml/XmlElement.ts';

// A workbook can be open in several windows, each with a view of every sheet.

/** Puts further windows beside the first one. Answers how many there are. */
export function joinWindows(workbook: XmlElement): number {
  const others = workbook.all('workbookView');
  if (others.length === 0) return 1;
  workbook.children = workbook.children.filter((child) => !others.includes(child));
  const windows = workbook.obtain('bookViews');
  if (windows.children.length === 0) windows.add(new XmlElement('workbookView'));
  windows.children.push(...others);
  return windows.children.length;
}

/**
 * The tabs of a window can't begin with a sheet that is gone. Further windows may have shown one that is gone or hidden now:
 * they show what the first one does. `shown` tells of each sheet whether it is seen.
 */
export function settleWindows(workbook: XmlElement, shown: readonly boolean[]): void {
  const [first, ...others] = workbook.child('bookViews')?.children ?? [];
  const sheetOf = (window: XmlElement | undefined, name: string): number => Number(window?.get(name) ?? 0);
  if (sheetOf(first, 'firstSheet') >= shown.length) first?.remove('firstSheet');
  for (const window of others)
    if (!shown[sheetOf(window, 'activeTab')] || !shown[sheetOf(window, 'firstSheet')]) {
      window.set('activeTab', first?.get('activeTab') ?? 0);
      window.set('firstSheet', first?.get('firstSheet') ?? 0);
    }
}

/** Gives a sheet a view in each window that lacks one. */
export function addViews(sheet: XmlElement, windows: number): void {
  if (windows < 2) return;
  const views = sheet.obtain('sheetViews');
  const known = new Set(views.children.map((view) => Number(view.get('workbookViewId') ?? 0)));
  for (let id = 0; id < windows; id++) if (!known.has(id)) views.add(xml('sheetView', { workbookViewId: id }));
}
