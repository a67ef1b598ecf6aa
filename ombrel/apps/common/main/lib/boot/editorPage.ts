// The first script of an editor's page, run before anything is painted.
import { watchLoading } from './loading.ts';
import { followPixelRatio } from './scaling.ts';
import { showSkeleton } from './skeleton.ts';
import { launchTheme } from './themes.ts';

launchTheme();
followPixelRatio();
watchLoading();
// The mask follows this script in the page.
document.addEventListener('readystatechange', showSkeleton, { once: true });
