import { loadFontEngine } from '#fontengine/index.ts';
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { waitAlive } from '#pravik/common/base/signOfLife.ts';
import { PrintStreamError, readCommands } from '#pravik/common/graphics/print/commandStream.ts';
import { FontLibrary } from '../fonts/FontLibrary.ts';
import type { Conversion } from '../index.ts';
import { ExitCode, InputStopped } from '../module.ts';
import { PdfDocument } from '../pdf/PdfDocument.ts';
import { loadPicture } from '../pictures/loadPicture.ts';
import { PictureStore } from '../pictures/PictureStore.ts';
import { NoFontError, PrintPainter } from './PrintPainter.ts';

export { textsOfDrawings } from '../pictures/textsOfDrawing.ts';

/** The name of the print stream, beside the input file. */
const streamName = 'pdf.bin';

/** The pages that an editor has recorded, with the media and the fonts that they name, become a PDF. */
export const printToPdf: Conversion = {
  // The input is the binary in which an editor holds the document, whatever its kind.
  from: [undefined, FORMAT.docy, FORMAT.xlsy, FORMAT.ppty],
  to: [FORMAT.pdf],
  async run({ FS, parameters, more, print }) {
    const { input, output, fonts, media } = parameters;
    const stream = `${input.slice(0, input.lastIndexOf('/'))}/${streamName}`;
    if (!FS.exists(stream)) {
      print(`there is no print stream ${stream}`);
      return ExitCode.noInput;
    }
    const library = new FontLibrary(FS, fonts);
    const told = new Set<string>();
    const tell = (line: string): void => {
      if (!told.has(line)) print(line);
      told.add(line);
    };
    /** They are drawn anew where they need what was not there. */
    const parts: Uint8Array[] = [FS.read(stream)];
    const nextPart = async (): Promise<boolean> => {
      const part = await more?.();
      if (part) parts.push(part);
      return Boolean(part);
    };
    const draw = async (): Promise<Uint8Array | null> => {
      const document = new PdfDocument(library, (target, bytes) => loadPicture(target, bytes, tell));
      const pictures = new PictureStore(document, FS, media, tell);
      const painter = new PrintPainter(document, pictures);
      for (let at = 0; at < parts.length || (await nextPart()); at++) {
        // Fonts come with the pages that need them.
        library.readNewFiles();
        readCommands(parts[at]!, painter);
        if (library.shaper.isMissed) return null;
      }
      painter.endPage();
      if (painter.pageCount === 0) throw new PrintStreamError('it has no pages');
      painter.writeLinks();
      pictures.finish();
      return document.finish(painter.pageCount, painter.info, painter.outline, painter.widgets, tell);
    };
    try {
      let pdf = await draw();
      while (!pdf) {
        // Few documents hold texts that the converter has to shape itself: only they load the font engine.
        await waitAlive(loadFontEngine());
        library.shaper.isMissed = false;
        pdf = await draw();
      }
      FS.write(output, pdf);
      return ExitCode.success;
    } catch (error) {
      if (error instanceof NoFontError || error instanceof InputStopped) {
        print(error.message);
        return ExitCode.failed;
      }
      if (!(error instanceof PrintStreamError)) throw error;
      print(`the print stream is damaged: ${error.message}`);
      return ExitCode.damagedInput;
    } finally {
      library.shaper.close();
    }
  },
};
