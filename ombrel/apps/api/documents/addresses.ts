import { type DocumentType, documentTypeOf, formatOfExtension } from '#pravik/common/base/codes/fileFormats.ts';
import type { DocEditorConfig } from './config.ts';

declare const __BUILD_HASH__: string | undefined;

/** The folder of one build, under which a deployment can serve the editors so that no browser mixes two builds. */
const versionSegment = `/0.0.0-${typeof __BUILD_HASH__ === 'string' ? __BUILD_HASH__ : '{{HASH}}'}`;
const forcedTypeKey = 'kwe-force-editor-type';

/** The address of the last script on the page that holds a text, and what stands before it. */
function findScript(part: string): { address: string; before: string } | undefined {
  for (const script of [...document.getElementsByTagName('script')].reverse()) {
    const at = script.src.toLowerCase().indexOf(part);
    if (at >= 0) return { address: script.src, before: script.src.slice(0, at) };
  }
  return undefined;
}

/** The address of the editors' folder, taken from this script's own. */
export const getBasePath = (): string => findScript('api/documents/api')?.before ?? '';

export function getTestPath(): string {
  const script = findScript('apps/api/documents/api');
  return script ? `${script.before}test/` : '';
}

export function getShardkey(config: DocEditorConfig): void {
  const address = findScript('api/documents/api')?.address;
  const shardkey = address && new URL(address).searchParams.get('shardkey');
  if (shardkey) config.editorConfig = { ...config.editorConfig, shardkey };
}

/** What the names of the pages have before their ending where this script is one of a version that stays. */
const versionSuffix = (): string =>
  /\/api(-[\da-f]+)\.js/.exec(findScript('api/documents/api')?.address ?? '')?.[1] ?? '';

/** Puts the build's own folder into the address of an editor. */
export function extendAppPath(config: DocEditorConfig, path: string, segment = versionSegment): string {
  const at = path.indexOf('/ombrel/app');
  if (config.isLocalFile || segment.includes('{{') || at <= 0 || path.includes(segment)) return path;
  return path.slice(0, at) + segment + path.slice(at);
}

function usableStorage(): Storage | undefined {
  try {
    const { localStorage } = window;
    localStorage.setItem('kwe-test', '1');
    localStorage.removeItem('kwe-test');
    return localStorage;
  } catch {
    // Switched off, full, or forbidden in this frame.
    return undefined;
  }
}

export function storeEditorType(type: string): void {
  usableStorage()?.setItem(forcedTypeKey, type);
}

/** A person can choose the desktop editor on a phone; the choice lasts. */
export function correct_app_type(config: DocEditorConfig): void {
  if (config.type !== 'mobile' || config.editorConfig?.customization?.mobile?.disableForceDesktop === true) return;
  if (usableStorage()?.getItem(forcedTypeKey) !== 'desktop') return;
  config.editorConfig = { ...config.editorConfig, forceDesktop: true };
  config.type = 'desktop';
}

const editorFolders = { word: 'documenteditor', cell: 'spreadsheeteditor', slide: 'presentationeditor' };

/** The editor that a configuration asks for. */
export function editorTypeOf({ documentType, document: file }: DocEditorConfig): DocumentType | 'pdf' {
  const fileType = file?.fileType ?? '';
  if (documentType) return documentType;
  return fileType.toLowerCase() === 'pdf' ? 'pdf' : (documentTypeOf(formatOfExtension(fileType) ?? 0) ?? 'word');
}

/** Its page, with the parameters. */
export function getAppAddress(config: DocEditorConfig, frameEditorId: string): string {
  const type = editorTypeOf(config);
  const page = type === 'pdf' ? 'common' : `${editorFolders[type]}/${config.type === 'embedded' ? 'embed' : 'main'}`;
  const parameters = new URLSearchParams({
    frameEditorId,
    type: config.type ?? 'desktop',
    parentOrigin: location.origin,
    ...(config.opensPdf && { fileType: 'pdf' }),
  });
  const variant = config.opensPdf ? '.pdf' : config.isUndecided ? '.first' : '';
  const { lang, shardkey } = config.editorConfig ?? {};
  if (lang) parameters.set('lang', lang);
  if (shardkey) parameters.set('shardkey', shardkey);
  return `${extendAppPath(config, getBasePath())}${page}/index${variant}${versionSuffix()}.html?${parameters}`;
}
