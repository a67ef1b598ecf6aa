import type { DocumentType } from '#pravik/common/base/codes/fileFormats.ts';
import type { DocEditor } from './DocEditor.ts';

/** What the frame's events hand to a page's handler. */
export interface EditorEvent {
  target: DocEditor;
  data: unknown;
}

export interface DocumentConfig {
  /** The address of the document, as the editor opens it. */
  url?: string;
  directUrl?: string;
  token?: string;
  /** Tells one state of one document from all others. */
  key?: string;
  title?: string;
  fileType?: string;
  /**
   * Where `edit` is false, the person only reads, unless something else is true: `review` lets him suggest changes in a text,
   * `comment` write comments, `fillForms` fill in forms; the first of them holds.
   */
  permissions?: Record<string, unknown>;
  [field: string]: unknown;
}

export interface EditorConfig {
  mode?: string;
  lang?: string;
  /** How numbers and dates are written, as a language tag or number; without it as "lang" has them. */
  region?: string | number;
  user?: { id?: string; name?: string };
  customization?: { mobile?: { disableForceDesktop?: boolean }; [field: string]: unknown };
  shardkey?: string;
  forceDesktop?: boolean;
  [field: string]: unknown;
}

export interface DocEditorConfig {
  documentType?: DocumentType | 'pdf';
  /** It starts as an editor of texts before anybody knows the type, and is told that by `become`. The pages have one origin. */
  isUndecided?: boolean;
  /** The editor of texts is asked for that opens PDF files. */
  opensPdf?: boolean;
  /** The kind of editor: "desktop", "mobile" or "embedded". */
  type?: string;
  width?: string;
  height?: string;
  title?: string;
  isLocalFile?: boolean;
  /** The origin of the page around this one, where messages of external connectors go. */
  parentOrigin?: string;
  document?: DocumentConfig;
  editorConfig?: EditorConfig;
  events?: Record<string, ((this: DocEditor, event: EditorEvent) => void) | undefined>;
}

/** Fills what the target lacks from the source, field by field. What the target has stays. */
export function extend<T extends object>(target: T, source: object): T {
  const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null;
  const fields = target as Record<string, unknown>;
  for (const [name, value] of Object.entries(source)) {
    // A field of this name would change the record's class.
    if (name === '__proto__') continue;
    const own = Object.hasOwn(fields, name) ? fields[name] : undefined;
    if (own === undefined) fields[name] = value;
    else if (isRecord(own) && isRecord(value)) extend(own, value);
  }
  return target;
}
