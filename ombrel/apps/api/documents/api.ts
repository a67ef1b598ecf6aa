// The embedding API: a page that loads this script makes editors with `new VeriZIR.DocEditor(elementId, config)`.
import { DocEditor } from './DocEditor.ts';

declare global {
  interface Window {
    VeriZIR: { DocEditor: typeof DocEditor };
  }
}

window.VeriZIR = { DocEditor };
