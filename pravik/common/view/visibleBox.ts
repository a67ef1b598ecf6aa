import type { ViewBox } from './touch/types.ts';

/** Panels of the interface that can lie over the document have this class. */
const coverClass = 'covers-document';

/** What of a view no panel and no keyboard covers, in pixels of the window. */
export function visibleBoxOf(view: HTMLElement): ViewBox {
  const { left, right, top, bottom } = view.getBoundingClientRect();
  const box = { left, right, top, bottom };
  const { visualViewport: seen } = window;
  if (seen && seen.scale === 1) box.bottom = Math.min(bottom, seen.offsetTop + seen.height);
  for (const panel of document.querySelectorAll(`.${coverClass}`)) {
    const cover = panel.getBoundingClientRect();
    const isOver = cover.height > 0 && cover.width > (right - left) / 2 && cover.left < right && cover.right > left;
    if (!isOver || cover.bottom <= box.top || cover.top >= box.bottom) continue;
    if (cover.top - box.top > box.bottom - cover.bottom) box.bottom = cover.top;
    else box.top = cover.bottom;
  }
  return box.bottom > box.top ? box : { left, right, top, bottom };
}
