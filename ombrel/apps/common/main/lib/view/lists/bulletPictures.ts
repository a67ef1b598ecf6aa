import { CBullet as kwe_CBullet } from '#pravik/common/format/bullets/CBullet.ts';
import type { Window } from '../../component/Window.ts';
import type { FrameApi } from '../../core/engine.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { ImageFromUrlDialog } from '../settings/ImageFromUrlDialog.ts';
import { fromStorage, fromUrl, type HostAnswer } from '../settings/pictureMenu.ts';

/** Asks for the picture of a bullet in one of the ways of the menu of pictures. */
export function chooseBulletPicture(way: unknown, onDialogClosed: () => void): void {
  if (way === fromStorage) NotificationCenter.trigger('storage:image-load', 'bullet');
  else if (way !== fromUrl) new kwe_CBullet().kwe_showFileDialog();
  else {
    const dialog = new ImageFromUrlDialog({
      handler: (result, address) => {
        if (result === 'ok' && address) new kwe_CBullet().kwe_putImageUrl(address);
      },
    });
    dialog.on('close', onDialogClosed);
    dialog.show();
  }
}

/** Tells a dialog of the pictures that come. One that comes later than it closes has nobody to go to. */
export function followBulletPictures(dialog: Window, api: FrameApi, onPicture: (id: string) => void): void {
  const onLoaded = (bullet: kwe_CBullet): void => {
    const id = bullet.kwe_getImageId();
    if (id) onPicture(id);
  };
  const onStored = ({ c, _urls, token }: HostAnswer): void => {
    if (_urls?.[0] && c === 'bullet') new kwe_CBullet().kwe_putImageUrl(_urls[0], token);
  };
  api.kwe_registerCallback('kwe_onBulletImageLoaded', onLoaded);
  NotificationCenter.on('storage:image-insert', onStored);
  dialog.on('close', () => {
    api.kwe_unregisterCallback('kwe_onBulletImageLoaded', onLoaded);
    NotificationCenter.off('storage:image-insert', onStored);
  });
}

/** Draws the picture of a bullet into an element of the page. */
export function drawBulletPicture(id: string, elementId: string): void {
  const bullet = new kwe_CBullet();
  bullet.kwe_fillBulletImage(id);
  bullet.drawSquareImage(elementId);
}
