/*
 * Writes onto a plug-in's data what the editor knows of itself, the document and the user, and
 * reads a language tag out of a query string. The data is changed in place; a user, a token and
 * external data are added only where the editor has them.
 */
import { g_dKoef_mm_to_pix } from '../base/units.ts';
import type { CPluginData } from './CPluginData.ts';
import type { PluginEditor } from './runs.ts';

/** What a plug-in is told of where it runs. */
export function addEnvironment(data: CPluginData, api: PluginEditor, language: string): void {
  const isPdf = api.isPdfEditor?.() === true;
  data.setAttribute('editorType', api._editorNameById());
  if (isPdf) data.setAttribute('editorSubType', 'pdf');
  data.setAttribute('mmToPx', g_dKoef_mm_to_pix);
  data.setAttribute('restrictions', api.restrictions);
  // Data that the caller has already set stays; the attribute is filled in only where it is
  // absent.
  if (data.getAttribute('data') === undefined) data.setAttribute('data', '');
  data.setAttribute('isViewMode', api.isViewMode || isPdf);
  data.setAttribute('isMobileMode', api.isMobileVersion);
  data.setAttribute('isEmbedMode', api.isEmbedVersion);
  data.setAttribute('lang', language);
  data.setAttribute('documentId', api.documentId);
  data.setAttribute('documentTitle', api.documentTitle);
  data.setAttribute('documentCallbackUrl', api.documentCallbackUrl);
  const { User } = api;
  if (User) data.setAttribute('userId', User.id).setAttribute('userName', User.userName);
  const token = api.CoAuthoringApi?.get_jwt();
  if (token !== undefined) data.setAttribute('jwt', token);
  if (api.pluginsExternalData !== undefined) data.setAttribute('externalData', api.pluginsExternalData);
}

/** The language that the page's address names, as "de-DE". */
export function languageOf(query: string): string {
  const at = query.indexOf('lang=');
  const [given = ''] = at < 0 ? [] : query.slice(at + 'lang='.length).split('&');
  // "?lang=de&x=1" gives "de" and so "de-DE"; "pt-BR" stays as it is. No parameter, or a tag of
  // another length such as "deu", ends as "en-EN".
  const language = given.length === 2 ? `${given.toLowerCase()}-${given.toUpperCase()}` : given;
  return language.length === 5 ? language : 'en-EN';
}
