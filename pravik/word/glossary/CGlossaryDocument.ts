import {
  c_oKweDocPartBehavior,
  c_oKweDocPartGallery,
  c_oKweDocPartType,
  c_oKweDefaultPlaceholderName as Default,
} from '../../common/base/codes/binary/documentControls.ts';
import { g_oIdCounter, g_oTableId } from '../../common/base/globals.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { LogicDocument, StyleSource } from '../document/documentServices.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CDocPart } from './CDocPart.ts';

type Role = keyof typeof Default;

/** What empty controls say that have no text of their own. */
const texts: Readonly<Record<Role, string>> = {
  Text: 'Your text here',
  List: 'Choose an item',
  DateTime: 'Enter a date',
  Equation: 'Type equation here.',
  TextForm: ' ',
  TextVelform: 'Your text here',
  ListVelform: 'Choose an item',
  DateVelform: 'Enter a date',
  SignatureVelform: 'Sign here',
};
const roles = Object.keys(Default) as Role[];
const isOfForm = (role: Role): boolean => role.endsWith('Velform');

/** Reads the building blocks of a file, one by one. */
export interface StoredParts {
  readonly names: Iterable<string>;
  read(name: string, into: CGlossaryDocument): CDocPart | null;
}

/** The texts that wait to be used in a document. Those of the file are read when somebody asks for them. */
export class CGlossaryDocument {
  readonly Id = g_oIdCounter.Get_NewId();
  /** Those that the file has. */
  stored: StoredParts | null = null;
  /** Those that somebody has asked for or made, by name. */
  readonly DocParts = new Map<string, CDocPart>();
  private defaults: Readonly<Record<Role, CDocPart>> | null = null;
  /** Everybody reads them from the file when they need them: nobody else knows these objects. */
  private readonly readParts = new WeakSet<CDocPart>();

  constructor(readonly LogicDocument: CDocument) {
    g_oTableId.Add(this, this.Id);
  }

  Get_Id(): string {
    return this.Id;
  }
  GetLogicDocument(): LogicDocument {
    return this.LogicDocument;
  }
  /** Nothing of it stands on a page. */
  GetAbsolutePage(page: number): number {
    return page;
  }
  IsUseInDocument(): boolean {
    return false;
  }

  /** Another file has come. */
  reset(stored: StoredParts | null): void {
    this.stored = stored;
    this.DocParts.clear();
    this.defaults = null;
  }

  /** What everybody makes for himself is no change, and the same with all, whoever tracks his changes. */
  private makeAlone<Made>(make: () => Made): Made {
    return ExecuteNoHistory(() => this.LogicDocument.withoutTracking(make), this, []);
  }

  // Its parts

  GetDocPartByName(name: string): CDocPart | null {
    const known = this.DocParts.get(name);
    if (known) return known;
    const stored = this.makeAlone(() => this.stored?.read(name, this) ?? null);
    if (stored) {
      this.DocParts.set(name, stored);
      this.readParts.add(stored);
    }
    return stored ?? this.usualParts().find((part) => part.GetDocPartName() === name) ?? null;
  }

  CreateDocPart(name: string): CDocPart {
    const part = new CDocPart(this);
    part.SetDocPartName(name);
    this.AddDocPart(part);
    return part;
  }

  AddDocPart(part: CDocPart): void {
    this.DocParts.set(part.GetDocPartName(), part);
  }

  /** From now on the part is found by its name, also by those who have it from somebody else. */
  renamed(part: CDocPart, old: string): void {
    if (this.DocParts.get(old) === part) this.DocParts.delete(old);
    if (part.GetDocPartName()) this.AddDocPart(part);
  }

  /** The part as one that a control can change for itself: what others ask with it stays, and everybody gets the change. */
  partOfControl(part: CDocPart, control: ContentControl): CDocPart {
    const name = part.GetDocPartName();
    const isUsedElsewhere = (text: CDocumentContentBase): boolean =>
      text.GetAllContentControls().some((one) => one !== control && one.GetPlaceholder() === name);
    const isShared =
      this.IsDefaultDocPart(part) ||
      this.LogicDocument.getAllTexts().some((text) => isUsedElsewhere(text as CDocumentContentBase));
    if (isShared) return part.Copy(this.GetNewName());
    return this.readParts.has(part) ? part.Copy() : part;
  }

  GetNewName(): string {
    const taken = new Set([...this.DocParts.keys(), ...(this.stored?.names ?? [])]);
    let name: string;
    do
      name = Array.from(crypto.getRandomValues(new Uint32Array(4)), (part) => part.toString(16).padStart(8, '0'))
        .join('')
        .toUpperCase();
    while (taken.has(name));
    return name;
  }

  // Those that all controls share

  get DefaultPlaceholder(): Readonly<Record<Role, CDocPart>> {
    this.defaults ??= this.makeAlone(
      () => Object.fromEntries(roles.map((role) => [role, this.createDefault(role)])) as Record<Role, CDocPart>,
    );
    return this.defaults;
  }
  private usualParts(): CDocPart[] {
    const parts = Object.values(this.DefaultPlaceholder);
    this.UpdateStyleLinks();
    return parts;
  }
  IsDefaultDocPart(part: object): boolean {
    return this.defaults !== null && Object.values(this.defaults).includes(part as CDocPart);
  }

  private createDefault(role: Role): CDocPart {
    const text = translateManager.getValue(texts[role]);
    if (role === 'TextForm') return this.private_CreateDefaultTextFormPlaceholder();
    if (isOfForm(role)) return this.private_CreateDefaultVelformPlaceholder(Default[role], text);
    return this.private_CreateDefaultPlaceholder(Default[role], text);
  }

  private_CreateDefaultPlaceholder(name: string, text: string): CDocPart {
    return this.createPlaceholder(name, text, this.placeholderStyle());
  }
  /** The words of a prompt in a form stay together. */
  private_CreateDefaultVelformPlaceholder(name: string, text: string): CDocPart {
    return this.createPlaceholder(name, text.replaceAll(' ', '\u00a0'), null);
  }
  private_CreateDefaultTextFormPlaceholder(): CDocPart {
    return this.createPlaceholder(Default.TextForm, texts.TextForm, null);
  }

  private placeholderStyle(): string | null {
    const styles: StyleSource | null = this.LogicDocument.Styles;
    return styles?.GetDefaultPlaceholderText?.() ?? null;
  }

  private createPlaceholder(name: string, text: string, style: string | null): CDocPart {
    const part = new CDocPart(this);
    part.Pr.Name = name;
    const paragraph = part.GetFirstParagraph()!;
    const run = paragraph.createRun();
    paragraph.AddToContent(0, run);
    run.AddText(text);
    if (style) run.Set_RStyle(style);
    part.SetDocPartBehavior(c_oKweDocPartBehavior.Content);
    part.SetDocPartCategory('Common', c_oKweDocPartGallery.placeholder);
    part.AddDocPartType(c_oKweDocPartType.BBPlcHolder);
    return part;
  }

  /** What the shared texts look like is a matter of the document's styles. */
  UpdateStyleLinks(): void {
    const style = this.placeholderStyle();
    const link = (run: ParaRun): boolean => {
      if (run.Pr.RStyle !== undefined && run.Pr.RStyle !== style) run.Set_RStyle(style ?? undefined);
      return false;
    };
    this.makeAlone(() => Object.values(this.defaults ?? {}).map((part) => part.CheckRunContent(link)));
  }
}
