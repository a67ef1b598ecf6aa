// The first script of the spreadsheet page. Other editors open it over themselves: it tells by itself when it can't run.
import './editorPage.ts';
import { markWindowsXp, stopOldBrowser } from './stopOldBrowser.ts';

stopOldBrowser('Spreadsheet Editor');
markWindowsXp();
