import {
  drawPanel,
  group,
  insertedThings,
  line,
  panel,
  reviewPanel,
  themeGroup,
} from '../../../../common/main/app/view/toolbar/panels.ts';
import type { Markup } from '../../../../common/main/lib/core/markup.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';

/** Where everything stands on the toolbar of slides, tab by tab. */
export const slidePanels = (): Markup =>
  html`${[
    panel('home', [
      group('cut copy paste', 'copystyle clearstyle print'),
      line,
      group('addslide'),
      line,
      group(
        'fontname fontsize incfont decfont',
        'bold italic underline strikeout superscript subscript changecase highlight fontcolor',
      ),
      line,
      group('markers numbering decoffset incoffset linespace', 'alignleft aligncenter alignright alignjust'),
      line,
      group('arrange'),
      line,
      group('find', 'replace'),
    ]),
    panel('ins', [...insertedThings, line, group('equation symbol media'), line, group('slidefooters')]),
    drawPanel(),
    panel('design', [
      group('themes'),
      line,
      themeGroup,
      line,
      group('slidelayout slidebackground slidesize'),
      line,
      group('transition animation'),
    ]),
    reviewPanel('addcomment allcomments resolvecomments removecomments'),
    panel('view', [
      group('showstart showcurrent presenter'),
      line,
      group('notes rulers guides'),
      line,
      group('zoomin zoomout fitwidth'),
      line,
      group('uitheme viewoptions'),
      line,
      group('macros recmacro pausemacro'),
    ]),
  ]}`;
