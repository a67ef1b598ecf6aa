import { Menu } from '../../component/menus/Menu.ts';
import type { MenuItem } from '../../component/menus/MenuItem.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { InternalSettings } from '../../util/InternalSettings.ts';
import { texts } from '../../util/Locale.ts';
import { ImageFromUrlDialog } from './ImageFromUrlDialog.ts';

const t = texts('Common.Views.PictureMenu', {
  textFromFile: 'From a file…',
  textFromUrl: 'From an address…',
  textFromStorage: 'From storage…',
});

/** The values of the items: a file is 0. */
export const [fromUrl, fromStorage] = [1, 2];

/** Pictures of the host, for whoever asked for them: the kind `c` says who. */
export interface HostAnswer {
  c?: string;
  _urls?: readonly string[];
  token?: string;
}

/** What is done with a picture that people choose. */
export interface PictureSources {
  /** What happens with it, as the page around the editor is told: a "change" of pictures, a "fill", or new ones to "add". */
  kind: 'change' | 'fill' | 'add';
  fromFile(): void;
  /** The host may give several: who wants one takes the first. */
  fromAddress(first: string, ...others: string[]): void;
  /** The choice is over, made or not. */
  complete(): void;
}

/** The ways to a picture, as a menu. */
export function pictureSourceMenu(): Menu {
  const menu = new Menu({
    items: [
      { caption: t.textFromFile, value: 0 },
      { caption: t.textFromUrl, value: fromUrl },
      { caption: t.textFromStorage, value: fromStorage },
    ],
  });
  menu.on('show:before', () => {
    const hasStorage = InternalSettings.get<boolean>('has-host-pictures') === true;
    menu.items.find(({ value }) => value === fromStorage)?.setVisible(hasStorage);
  });
  return menu;
}

/** A menu that brings a picture in each of the ways. */
export function makePictureMenu({ kind, fromFile, fromAddress, complete }: PictureSources): Menu {
  const menu = pictureSourceMenu();
  // Several panels have such a menu: the answer is for the one that asked. New pictures may come unasked.
  let isAsked = false;
  NotificationCenter.on('storage:image-insert', ({ c = 'add', _urls: [first, ...others] = [] }: HostAnswer) => {
    if (c !== kind || !(isAsked || kind === 'add')) return;
    isAsked = false;
    if (first) fromAddress(first, ...others);
  });
  menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
    if (value === fromStorage) {
      isAsked = true;
      NotificationCenter.trigger('storage:image-load', kind);
      complete();
      return;
    }
    if (value !== fromUrl) {
      fromFile();
      complete();
      return;
    }
    new ImageFromUrlDialog({
      handler: (result, address) => {
        if (result === 'ok') fromAddress(address);
        complete();
      },
    }).show();
  });
  return menu;
}
