import { Menu } from '../../component/Menu.ts';
import type { MenuItem } from '../../component/MenuItem.ts';
import { texts } from '../../util/Locale.ts';
import { ImageFromUrlDialog } from './ImageFromUrlDialog.ts';

const t = texts('Common.Views.PictureMenu', {
  textFromFile: 'From a file…',
  textFromUrl: 'From an address…',
});

const fromUrl = 1;

/** What is done with a picture that people choose. */
export interface PictureSources {
  fromFile(): void;
  fromAddress(address: string): void;
  /** The choice is over, made or not. */
  complete(): void;
}

/** The ways to a picture. */
export function makePictureMenu({ fromFile, fromAddress, complete }: PictureSources): Menu {
  const menu = new Menu({
    items: [
      { caption: t.textFromFile, value: 0 },
      { caption: t.textFromUrl, value: fromUrl },
    ],
  });
  menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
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
