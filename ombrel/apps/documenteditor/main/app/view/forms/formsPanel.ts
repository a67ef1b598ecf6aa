import { group, line, panel } from '../../../../../common/main/app/view/toolbar/panels.ts';
import type { Markup } from '../../../../../common/main/lib/core/markup.ts';

/** Making forms: what others are to fill in, how that looks, and how it is to them. */
export const formsPanel = (): Markup =>
  panel('forms', [
    group('formtext formcomb formlist formcheckbox formradio formdate formpicture formsignature formmore'),
    line,
    group('formsettings'),
    line,
    group('formcolor controlcolor formroles'),
    line,
    group('formfill formrole'),
    line,
    group('formclear formplain'),
  ]);
