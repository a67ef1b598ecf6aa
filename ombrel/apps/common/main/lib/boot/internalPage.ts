// The first script of the spreadsheet page that other editors open inside themselves.
import { watchLoading } from './loading.ts';
import { followPixelRatio } from './scaling.ts';
import { markWindowsXp, stopOldBrowser } from './stopOldBrowser.ts';
import { launchTheme } from './themes.ts';

launchTheme();
followPixelRatio();
watchLoading();
stopOldBrowser('Spreadsheet Editor');
markWindowsXp();
