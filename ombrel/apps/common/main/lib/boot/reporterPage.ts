// The first script of the presenter's page.
import { pageLanguage } from './loading.ts';
import { presenterCaption } from './presenterCaption.ts';
import { followPixelRatio } from './scaling.ts';
import { stopOldBrowser } from './stopOldBrowser.ts';
import { launchTheme } from './themes.ts';

// This call and the next put classes on the body, so the body has to exist by now.
launchTheme();
followPixelRatio();
// An address with lang=de-AT gives "de", hence "Referentenansicht".
document.title = presenterCaption(pageLanguage(location.search));
stopOldBrowser('Presentation Editor');
