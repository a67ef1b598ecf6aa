/*
 * Lays out the toolbar of the PDF editor as markup, one panel for each tab, with groups of button
 * names parted by lines. Beside it stands the list of names that this editor leaves out. Both are
 * handed to startEditor by the start module of PDF files.
 */
import {
  drawPanel,
  group,
  insertedThings,
  line,
  ofPages,
  panel,
} from '../../../common/main/app/view/toolbar/panels.ts';
import { html, type Markup } from '../../../common/main/lib/core/markup.ts';

/** Where everything stands on the toolbar of PDF files, tab by tab. */
export const pdfPanels = (): Markup =>
  html`${[
    panel('home', [
      group('find'),
      line,
      group('zoomin zoomout fitwidth'),
      line,
      group('cut copy paste', 'copystyle clearstyle print'),
      line,
      group('remark'),
      line,
      group(
        'fontname fontsize incfont decfont',
        'bold italic underline strikeout superscript subscript highlight fontcolor',
      ),
      line,
      group('markers numbering decoffset incoffset linespace', 'alignleft aligncenter alignright alignjust'),
      line,
      group('arrange'),
    ]),
    panel('ins', [...insertedThings, line, group('equation symbol'), line, group('formfield')]),
    drawPanel(),
    panel('pages', [
      group('emptypage otherfile deletepage'),
      line,
      group('pageup pagedown'),
      line,
      group('markarea applymarks'),
    ]),
  ]}`;

/**
 * Begins with the shared list ofPages, so a name added there is left out for PDF files as well.
 */
export const pdfLeftOut: readonly string[] = [
  ...ofPages,
  ...['replace', 'spelling', 'wordcount', 'rulers', 'themecolors', 'themefonts', 'uitheme', 'viewoptions', 'macros'],
];
