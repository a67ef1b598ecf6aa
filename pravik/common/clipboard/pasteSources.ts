/*
 * Takes what a paste brings as plain text, data of either kind of editor, or picture files, and
 * readies it for insertion. Text and data first collect the fonts they need, and the insertion
 * runs in a callback of pre_Paste. Document data may also have images to send off before that, and
 * pictures are uploaded and loaded first. The two readers of data answer false when they can't
 * read it, so that the caller can try another form.
 */
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import { CSelectedContent } from '../../word/transfer/CSelectedContent.ts';
import { CSelectedElement } from '../../word/transfer/CSelectedElement.ts';
import { g_image_loader, g_oDocumentUrls } from '../base/globals.ts';
import { methodsOf } from '../base/methods.ts';
import { CFont, FontPickerByCharacter } from '../fonts/selection/FontPickerByCharacter.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import { sendImgUrls, UploadImageFiles } from '../images/uploadImages.ts';
import { readDocumentPayload } from './documentPayload.ts';
import { fontsOfPaste } from './fontsOfPaste.ts';
import type { PasteProcessor } from './PasteProcessor.ts';
import { GetObjectsForImageDownload, type ImageMap, ResetNewUrls } from './pastePreparation.ts';
import { readSlidePayload } from './slidePayload.ts';
import { addTextIntoRun } from './textIntoRun.ts';
import { paragraphsOf } from './walk.ts';

/** The forms in which a paste can come, other than HTML. */
export const pasteSources = methodsOf<PasteProcessor>()({
  /** Text in lines: each is a paragraph, in the formatting at the cursor. */
  pasteText(text: string): void {
    const { oLogicDocument: document, oDocument: target } = this;
    if (!text) return;
    // Copied at once, since the insertion runs later in a callback and the cursor's run may have
    // changed by then.
    const textPr = document.GetCurrentParagraph(true)?.getCurrentRun()?.Pr.Copy();
    // Windows and old Mac line ends become "\n" first, so "a\r\nb\rc" gives three lines and not
    // four. A line end at the very end gives a last, empty paragraph.
    const lines = text.replace(/\r\n?/g, '\n').split('\n');
    FontPickerByCharacter.getFontsByString(text);
    this.apiEditor.pre_Paste([], {}, () =>
      this.insertAsOneStep(() => {
        const selected = new CSelectedContent();
        const current = document.GetCurrentParagraph(true);
        const build = (): void => {
          for (const [index, line] of lines.entries()) {
            const paragraph: Paragraph = target.createParagraph();
            const run = paragraph.createRun();
            // A copy for each run, so that a later change to one does not reach the others.
            if (textPr) run.Pr = textPr.Copy();
            addTextIntoRun(run, line);
            paragraph.AddToContent(0, run);
            if (current) paragraph.Pr = current.Pr.Copy();
            // All lines but the last are whole paragraphs: three lines are marked true, true,
            // false. The last one is left open to join the text behind the cursor.
            selected.Add(new CSelectedElement(paragraph, index < lines.length - 1));
          }
          selected.EndCollect(document);
        };
        ExecuteNoHistory(build, null, []);
        return selected;
      }),
    );
  },

  /** Data of an editor of text documents; answers whether it could be read. */
  pasteDocumentData(data: string | Uint8Array): boolean {
    const { oLogicDocument: document } = this;
    const content = readDocumentPayload(data, document);
    if (!content) return false;
    const blocks = content.Elements.map(({ Element }) => Element);
    const fonts = fontsOfPaste(blocks, document, content);
    // Characters are looked up apart from the named fonts, as those may lack some of the letters.
    for (const paragraph of paragraphsOf(blocks)) FontPickerByCharacter.getFontsByString(paragraph.GetText());
    const { aUrls, aBuilderImagesByUrl } = GetObjectsForImageDownload(content.images);
    const insert = (images: ImageMap): void =>
      this.apiEditor.pre_Paste(
        Array.from(fonts, (name) => new CFont(name)),
        images,
        () => this.insertForeign(content),
      );
    // Without images to fetch the insertion goes ahead directly. Otherwise it waits for the
    // results, from which ResetNewUrls fills the map that pre_Paste gets.
    if (aUrls.length === 0) insert({});
    else
      sendImgUrls(this.apiEditor, aUrls, (results) => {
        const images: ImageMap = {};
        ResetNewUrls(results, aUrls, aBuilderImagesByUrl, images);
        insert(images);
      });
    // Tells only that the data was read; the insertion happens in callbacks and may still be
    // ahead.
    return true;
  },

  /** Text of slides; answers whether it could be read. */
  pasteSlideData(data: string): boolean {
    const elements = readSlidePayload(data, this.owner);
    if (!elements) return false;
    const blocks = elements.map(({ Element }) => Element);
    const fonts = fontsOfPaste(blocks, this.oLogicDocument);
    for (const paragraph of paragraphsOf(blocks)) FontPickerByCharacter.getFontsByString(paragraph.GetText());
    const list = Array.from(fonts, (name) => new CFont(name));
    // Slide text goes in with an empty image map and through insertElements, as it names no styles
    // or numbering of its source.
    this.apiEditor.pre_Paste(list, {}, () => this.insertElements(elements));
    return true;
  },

  pastePictures(pictures: readonly Blob[]): void {
    const unknown = [null, null, null, null, null, null] as const;
    UploadImageFiles(pictures, ...unknown, (_error, urls) => {
      const load = (): void => {
        const images = urls.flatMap((url) => {
          // An address whose image did not load is left out, and the others are still inserted.
          const Image = g_image_loader.map_image_index[url]?.ready;
          // The local name is preferred as the source; the full address serves where there is
          // none.
          return Image ? [{ Image, src: g_oDocumentUrls.getImageLocal(url) ?? url }] : [];
        });
        this.insertPictures(images);
      };
      // If no address came back from the upload, nothing is inserted.
      if (urls.length) g_image_loader.LoadImagesWithCallback(urls, load);
    });
  },
});
