// The first script of an editor's page, run before anything is painted.
import { keepSwipes } from '#pravik/common/view/touch/keepSwipes.ts';
import { watchLoading } from './loading.ts';
import { followPixelRatio } from './scaling.ts';
import { showSkeleton } from './skeleton.ts';
import { launchTheme } from './themes.ts';

launchTheme();
followPixelRatio();
watchLoading();
keepSwipes(document);
// The mask follows this script in the page.
document.addEventListener('readystatechange', showSkeleton, { once: true });
