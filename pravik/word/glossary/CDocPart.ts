/*
 * A building block is a piece of document content with settings beside it, and its glossary finds
 * it by name. The setters don't write to the settings themselves: they make a change object, which
 * is added to the history and executed, and that writes the value. A change of name also moves the
 * part to its new key in the glossary. Reading from binary fills the settings directly, without
 * such changes.
 */
import * as items from '../../common/base/codes/historyItems.ts';
import { historyitem_type_DocPart } from '../../common/base/codes/objectTypes.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { long, text } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { AddAndExecuteChange } from '../../common/history/AddAndExecuteChange.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { type PropertyChangeClass, propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { CDocumentContent } from '../content/CDocumentContent.ts';
import { CDocPartCategory, CDocPartPr, docPartCategory } from './CDocPartPr.ts';
import type { CGlossaryDocument } from './CGlossaryDocument.ts';

/**
 * GUID is left out, so it has no change class and no setter; it comes in only when a part is read.
 */
type Settings = Omit<CDocPartPr, 'WriteToBinary' | 'ReadFromBinary' | 'GUID'>;

const change = <Name extends keyof Settings>(
  type: number,
  name: Name,
  kind: FieldKind<NonNullable<Settings[Name]>>,
): PropertyChangeClass<CDocPart, NonNullable<Settings[Name]>> =>
  propertyChange(
    type,
    kind,
    (part: CDocPart, value) => {
      // Taken before the value is written, because the glossary needs the old name to drop the old
      // key.
      const old = part.Pr.Name;
      // A change without a value puts back what a fresh record has, such as 0 for Types or
      // undefined for Style.
      part.Pr[name] = (value ?? new CDocPartPr()[name]) as CDocPartPr[Name];
      if (name === 'Name') part.Glossary?.renamed(part, old);
    },
    { noLayout: true },
  );

const changes = {
  Name: change(items.historyitem_DocPart_Name, 'Name', text),
  Style: change(items.historyitem_DocPart_Style, 'Style', text),
  Types: change(items.historyitem_DocPart_Types, 'Types', long),
  Category: change(items.historyitem_DocPart_Category, 'Category', docPartCategory),
  Behavior: change(items.historyitem_DocPart_Behavior, 'Behavior', long),
  Description: change(items.historyitem_DocPart_Description, 'Description', text),
};

/** A text with a name that waits to be used: what an empty control says, for one. */
export class CDocPart extends CDocumentContent {
  readonly Pr = new CDocPartPr();
  Glossary: CGlossaryDocument | null;

  constructor(glossary: CGlossaryDocument | null = null) {
    super(glossary);
    this.Glossary = glossary;
  }

  protected override get objectType(): number {
    return historyitem_type_DocPart;
  }

  /**
   * Compares by identity, so an equal string or number makes no entry in the history, while an
   * equal object would. Callers with objects have to compare them first.
   */
  private set<Name extends keyof typeof changes>(name: Name, value: CDocPartPr[Name]): void {
    if (this.Pr[name] === value) return;
    const Change = changes[name] as unknown as PropertyChangeClass<CDocPart, unknown>;
    const made = new Change(this, this.Pr[name], value);
    AddAndExecuteChange(made as unknown as CChangesBase);
  }

  GetDocPartName(): string {
    return this.Pr.Name;
  }
  SetDocPartName(name: string): void {
    this.set('Name', name);
  }
  SetDocPartStyle(style: string | undefined): void {
    this.set('Style', style);
  }
  SetDocPartTypes(types: number): void {
    this.set('Types', types);
  }
  AddDocPartType(type: number): void {
    // Adds to the types already there: 1 with 4 added gives 5, and adding 4 again changes nothing.
    this.set('Types', this.Pr.Types | type);
  }
  SetDocPartBehavior(behavior: number): void {
    this.set('Behavior', behavior);
  }
  SetDocPartDescription(description: string | undefined): void {
    this.set('Description', description);
  }
  SetDocPartCategory(name: string | undefined, gallery: number): void {
    const { Category: old } = this.Pr;
    const next = name ? CDocPartCategory.of(name, gallery) : undefined;
    // The category is a new object each time, so it is compared by content here. An empty name
    // takes the category away, which is a change only if there was one.
    if (next ? !next.IsEqual(old) : old) this.set('Category', next);
  }

  /** A copy that belongs to the same glossary, under a name of its own where one is given. */
  override Copy(name?: string | object | null): CDocPart {
    const { Pr: own, Glossary: glossary } = this;
    const copy = new CDocPart(glossary);
    // This already enters the copy in the glossary. Without a name of its own it takes the key of
    // the original, which is then no longer found by name.
    copy.SetDocPartName(typeof name === 'string' && name ? name : own.Name);
    copy.fillWithCopies(this.Content, { CopyReviewPr: true });
    if (own.Category) copy.SetDocPartCategory(own.Category.Name, own.Category.Gallery);
    if (own.Behavior) copy.SetDocPartBehavior(own.Behavior);
    if (own.Description !== undefined) copy.SetDocPartDescription(own.Description);
    if (own.Types) copy.SetDocPartTypes(own.Types);
    if (own.Style !== undefined) copy.SetDocPartStyle(own.Style);
    glossary?.AddDocPart(copy);
    return copy;
  }

  /**
   * The settings follow the content, in the order in which Read_FromBinary2 takes them. Class
   * fields get their values only after the base constructor has returned, so Pr is still undefined
   * if that constructor leads here.
   */
  override Write_ToBinary2(writer: CMemory): void {
    super.Write_ToBinary2(writer);
    // A new part is told of before it has any settings.
    (this.Pr ?? new CDocPartPr()).WriteToBinary(writer);
  }
  override Read_FromBinary2(reader: FT_Stream2): void {
    super.Read_FromBinary2(reader);
    this.Pr.ReadFromBinary(reader);
    // The part was made without a glossary, so it takes the one that the base class has read as
    // its parent.
    this.Glossary = this.Parent as CGlossaryDocument | null;
    // An empty old name means that there is no key to drop: the part is only entered under the
    // name just read.
    this.Glossary?.renamed(this, '');
  }
}
// Makes an empty part with no glossary; reading it from binary supplies both content and glossary.
registerObjectClass(historyitem_type_DocPart, () => new CDocPart());
