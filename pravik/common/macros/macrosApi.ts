import { methodsOf } from '../base/methods.ts';

/** Where an editor keeps the macros of the open document. */
export interface MacroStore {
  /** Their text; empty for a document without any. */
  GetData(): string;
  /** False where the document can't take them. */
  SetData(text: string): boolean;
}

interface MacroEditor {
  readonly macros: MacroStore;
  /** The project of the macros of other programs that the file came with. */
  getVbaProject(): Uint8Array | null;
}

/** Macros, as the page, plug-ins and scripts reach them. */
export const macrosApi = methodsOf<MacroEditor>()({
  pluginMethod_GetMacros(): string {
    return this.macros.GetData();
  },
  pluginMethod_SetMacros(text: string): void {
    if (!this.macros.SetData(text)) throw new Error('The macros cannot be changed: the document is protected');
  },
  /** The modules of the macros of other programs, as XML; the empty text where the file has none. */
  async pluginMethod_GetVBAMacros(): Promise<string> {
    const project = this.getVbaProject();
    if (!project) return '';
    const { describeModules } = await import('#converter/compound/vbaModules.ts');
    return describeModules(project);
  },
});
