import { methodsOf } from '../../../common/base/methods.ts';
import type { StyleSettings, StyleState } from '../../document/commands/documentStyles.ts';
import type { kwe_CStyle } from '../../styles/kwe_CStyle.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** Styles that people make and change. They are known by their names. */
export const stylesApi = methodsOf<kwe_docs_api>()({
  /** A style that looks as the selected text does, yet without a name. */
  kwe_GetStyleFromFormatting(): kwe_CStyle | null {
    return this.logicDocument?.onTarget('GetStyleFromFormatting') ?? null;
  },
  kwe_getStyleState(name: string): StyleState | null {
    return this.logicDocument?.getStyleState(name) ?? null;
  },
  kwe_AddNewStyle(style: kwe_CStyle): void {
    this.logicDocument?.Add_NewStyle(style);
  },
  /** A built-in style gets its first look back, any other one goes. */
  kwe_RemoveStyle(name: string): void {
    this.logicDocument?.Remove_Style(name);
  },
  /** Gives a style another name, base or follower. */
  kwe_ChangeStyle(name: string, settings: StyleSettings): void {
    this.logicDocument?.ChangeStyle(name, settings);
  },
  /** Gives a style the look of the selected text. */
  kwe_UpdateStyle(name: string): void {
    this.logicDocument?.UpdateStyleBySelection(name);
  },
});
