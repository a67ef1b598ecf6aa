import type { VariantType } from '../base/codes/binary/variantTypes.ts';
import { methodsOf } from '../base/methods.ts';
import type { CApp } from './CApp.ts';
import type { CCore, CoreProps } from './CCore.ts';
import type { CCustomProperty } from './CCustomProperties.ts';
import type { VariantValue } from './CVariant.ts';
import type { DocumentInformation } from './DocumentInformation.ts';

/** What the commands ask of an editor. */
interface InformedEditor {
  getInformation(): DocumentInformation | null;
  /** Changes it as one step to undo, where the user may change the document. */
  changeInformation(change: (information: DocumentInformation) => void): void;
}

/** What the open document says about itself, in all editors. */
export const informationApi = methodsOf<InformedEditor>()({
  kwe_getCoreProps(): CCore | null {
    return this.getInformation()?.Core ?? null;
  },
  /** Sets the given properties; the others stay. */
  kwe_setCoreProps(props: Partial<CoreProps>): void {
    this.changeInformation(({ Core }) => Core.setProps({ ...Core.props, ...props }));
  },
  kwe_getAppProps(): CApp | null {
    return this.getInformation()?.App ?? null;
  },

  kwe_getAllCustomProperties(): readonly CCustomProperty[] {
    return this.getInformation()?.CustomProperties.properties ?? [];
  },
  kwe_addCustomProperty(name: string, type: VariantType, value: VariantValue | null | undefined): void {
    this.changeInformation(({ CustomProperties }) => CustomProperties.AddProperty(name, type, value));
  },
  kwe_modifyCustomProperty(
    index: number,
    name: string,
    type: VariantType,
    value: VariantValue | null | undefined,
  ): void {
    this.changeInformation(({ CustomProperties }) => CustomProperties.ModifyProperty(index, name, type, value));
  },
  kwe_removeCustomProperty(index: number): void {
    this.changeInformation(({ CustomProperties }) => CustomProperties.RemoveProperty(index));
  },
});
