// Browsers that are too old for the editors are told so, instead of showing an empty page.

/** What a page knows of its browser: a family, and the version within it. */
export type BrowserFamily = 'msie' | 'chrome' | 'safari' | 'opera' | 'webkit' | 'mozilla';

const oldestVersions: Record<BrowserFamily, number> = {
  msie: 9,
  chrome: 7,
  safari: 4,
  opera: 10.4,
  webkit: 534.53,
  mozilla: 3.9,
};

/** A browser belongs to every family that its user agent names; one that is new enough will do. */
export const isSupported = (families: Partial<Record<BrowserFamily, boolean>>, version: number): boolean =>
  Object.entries(oldestVersions).some(
    ([family, oldest]) => families[family as BrowserFamily] === true && version > oldest,
  );

/** The family and version that a user agent names. */
export function browserOf(agent: string): { families: Partial<Record<BrowserFamily, boolean>>; version: number } {
  const text = agent.toLowerCase();
  const found =
    /(chrome)[ /]([\w.]+)/.exec(text) ??
    /(webkit)[ /]([\w.]+)/.exec(text) ??
    /(opera)(?:.*version)?[ /]([\w.]+)/.exec(text) ??
    /(msie) ([\w.]+)/.exec(text) ??
    (text.includes('compatible') ? null : /(mozilla)(?:.*? rv:([\w.]+))?/.exec(text));
  const family = found?.[1] as BrowserFamily | undefined;
  if (!family) return { families: {}, version: 0 };
  const isWebkit = family === 'webkit' || family === 'chrome';
  return {
    families: { [family]: true, ...(isWebkit && { webkit: true }), ...(family === 'webkit' && { safari: true }) },
    version: Number.parseFloat(found?.[2] ?? '0'),
  };
}

export const isOldExplorer = (agent: string): boolean => {
  const text = agent.toLowerCase();
  return /msie|trident/.test(text) && !text.includes('opera');
};

/** Whether the browser names itself by a version that is refused. The last of its kind doesn't, and passes. */
export function isRefused(agent: string, isExplorer = isOldExplorer(agent)): boolean {
  const version = /msie (\d+\.\d+)/.exec(agent.toLowerCase())?.[1];
  return isExplorer && version !== undefined && Number(version) < 10;
}

/** Systems that old have no newer browser than this one, whose text needs another size. */
export function isWindowsXp(agent: string): boolean {
  const version = /chrome\/(\d+)/i.exec(agent)?.[1];
  return !isOldExplorer(agent) && /windows\snt/i.test(agent) && version !== undefined && Number(version) <= 49;
}

export const refusalTitle = 'Your browser is not supported.';
export const refusalText = (subject: string): string =>
  `Sorry, ${subject} is currently only supported in the latest versions of the Chrome, Firefox, Safari or Internet Explorer web browsers.`;

function block(className: string, ...children: (HTMLElement | string)[]): HTMLElement {
  const result = document.createElement('div');
  result.className = className;
  result.append(...children);
  return result;
}

/** Says in an editor's page that the browser is too old. */
export function showErrorPanel(subject: string): void {
  const inner = block('message-inner', block('title', refusalTitle), block('text', refusalText(subject)));
  document.body.append(block('app-error-panel', block('message-block', inner), block('message-auxiliary')));
}

/** The same in an embedded page. */
export function showErrorMask(subject: string): void {
  const title = block('title', refusalTitle);
  title.id = 'id-error-mask-title';
  const text = block('text', refusalText(subject));
  text.id = 'id-error-mask-text';
  const mask = block('errormask', title, text);
  mask.id = 'id-error-mask';
  document.body.append(mask);
}
