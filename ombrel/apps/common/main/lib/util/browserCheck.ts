/*
 * Reads one version per browser family out of the user agent, once at import, and compares them
 * with the oldest that are accepted. Checking and showing the restriction are separate steps,
 * which the caller joins.
 */
import { isOldExplorer, showErrorPanel } from '../boot/browsers.ts';
import { editorNames, runningApplication } from '../core/Application.ts';

/** The versions of the browser families; 0 when the browser is not of that one. */
export interface BrowserVersions {
  ieVersion: number;
  safariVersion: number;
  firefoxVersion: number;
  chromeVersion: number;
  operaVersion: number;
}

export function browserVersions(agent: string): BrowserVersions {
  // Parsing stops at a second dot, so "10.15.7" reads as 10.15.
  const version = (pattern: RegExp): number => Number.parseFloat(pattern.exec(agent)?.[1] ?? '0');
  const isExplorer = isOldExplorer(agent);
  const operaVersion = version(/(?:OPR\/|Opera.*Version\/|Opera[ /])([\d.]+)/);
  const chromeVersion = operaVersion || isExplorer ? 0 : version(/Chrome\/([\d.]+)/);
  return {
    ieVersion: isExplorer ? version(/(?:MSIE |rv:)([\d.]+)/) : 0,
    safariVersion: chromeVersion || operaVersion ? 0 : version(/Version\/([\d.]+).*Safari/),
    firefoxVersion: version(/Firefox\/([\d.]+)/),
    chromeVersion,
    operaVersion,
  };
}

const oldest: BrowserVersions = {
  ieVersion: 10,
  safariVersion: 5,
  firefoxVersion: 4,
  chromeVersion: 7,
  operaVersion: 10.5,
};

export const browser = browserVersions(typeof navigator === 'undefined' ? '' : navigator.userAgent);

/**
 * A family at 0 passes, so an agent that matches no family counts as supported.
 */
export const isBrowserSupported = (versions: BrowserVersions = browser): boolean =>
  (Object.keys(oldest) as (keyof BrowserVersions)[]).every(
    (family) => versions[family] === 0 || versions[family] >= oldest[family],
  );

/** Says that the browser is too old, in place of the editor. */
export function showBrowserRestriction(): void {
  // A panel that is already there stays, and the page is left untouched.
  if (document.querySelector('.app-error-panel')) return;
  const application = runningApplication();
  showErrorPanel(`${application ? editorNames[application.nameSpace] : 'that'} Editor`);
  for (const id of ['loading-mask', 'viewport']) document.getElementById(id)?.remove();
}
