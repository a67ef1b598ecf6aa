/*
 * Brings a film or a sound from the device onto the slide: kwe_addMedia lets the user pick and
 * checks the size, then placeMedia reads the file, loads its picture and adds both through
 * waitingChanges. A file that can't be taken ends in a picture error.
 */
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { g_image_loader, g_oDocumentUrls } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { longestPicture } from '../../common/history/coediting/sessionMessages.ts';
import { pickMedia, takeMedia } from '../../common/images/mediaFiles.ts';
import type { kwe_slides_api } from './kwe_slides_api.ts';

/** Films and sounds on slides. */
export const slideMediaApi = methodsOf<kwe_slides_api>()({
  /** Lets the user pick a film or a sound, and puts it onto the slide. */
  kwe_addMedia(isVideo: boolean): void {
    if (this.isViewMode) return;
    pickMedia(isVideo, (file) => {
      // The limit holds only while the document is shared, and a file of exactly that size still
      // passes.
      if (file && this.sharing && file.size > longestPicture) this.tellPictureError(c_oKweError.ID.MediaSize);
      else if (file) void this.placeMedia(file);
      else this.tellPictureError(c_oKweError.ID.MediaFile);
    });
  },

  placeMedia(file: File): Promise<boolean> {
    const taken = takeMedia(file)
      // It may be gone from the device by now.
      .catch(() => null)
      .then(async (media) => {
        // The entry in map_image_index is looked up only after this wait, as it must be ready by
        // then.
        if (media) await new Promise<void>((resolve) => this.loadPicture(media.picture, resolve));
        const Image = media && g_image_loader.map_image_index[media.picture]?.ready;
        if (Image) return { media, Image, src: g_oDocumentUrls.getImageLocal(media.picture) ?? media.picture };
        this.tellPictureError(c_oKweError.ID.MediaFile);
        return null;
      });
    return this.waitingChanges.afterReading(taken, ({ media, ...shown }) => this.presentation?.AddMedia(media, shown));
  },
});
