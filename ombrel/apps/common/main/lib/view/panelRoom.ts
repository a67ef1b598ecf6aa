import { NotificationCenter } from '../core/NotificationCenter.ts';

/** How wide the document stays at least, in pixels. */
const leastRoom = 240;
const menus = { leftmenu: '#left-menu.open', rightmenu: '#right-menu.open' } as const;

/** In a narrow window, two open panels leave the document no room: the one that was open goes when the other comes. */
export function giveWay(own: keyof typeof menus, close: () => void): void {
  NotificationCenter.on('layout:changed', (changed: string) => {
    if (!(changed in menus) || changed === own || document.querySelector('.phone')) return;
    const open = Object.values(menus).flatMap((menu) => document.querySelector<HTMLElement>(menu) ?? []);
    const room = open.reduce((rest, { offsetWidth }) => rest - offsetWidth, innerWidth);
    if (open.length < 2 || room >= leastRoom) return;
    const { activeElement } = document;
    close();
    // A closed panel gives the keys to the document: they are for the one that has come.
    if (activeElement instanceof HTMLElement) activeElement.focus({ preventScroll: true });
  });
}
