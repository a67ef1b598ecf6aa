import { KweWord } from '../base/namespaces.ts';
import type { ZLib } from '../base/zip/ZipArchive.ts';

// State that spans the reading of a whole document: what one part names and another defines is joined at the end.

interface FormField {
  Id?: string;
}
interface FieldMaster {
  setLogicField(field: FormField | null): void;
  setUserMaster?(master: UserMaster): void;
}
interface UserMaster {
  setUserId(id: string): void;
}
interface FieldGroup {
  addField(master: FieldMaster): void;
}
interface FormControlPr {
  SetFieldMaster?(master: FieldMaster): void;
}
interface FormUser {
  Id: string;
}

/** An object that waits for the one whose part it names. */
type Waiting<Key extends string, Value> = { target: string } & Record<Key, Value>;

/** Gives each waiting object the first entry whose path contains the path that it names. */
function assign<Value, Item extends { target: string }>(
  waiting: readonly Item[],
  map: Readonly<Record<string, Value | null | undefined>>,
  link: (item: Item, value: Value) => void,
): void {
  for (const item of waiting) {
    const path = Object.keys(map).find((key) => map[key] && key.includes(item.target));
    const value = path === undefined ? undefined : map[path];
    if (value) link(item, value);
  }
}

export class XmlParserContext {
  zip: ZLib | null = null;
  DrawingDocument: object | null = null;
  imageMap: Record<string, object> = {};
  curChart: object | null = null;
  smartarts: object[] = [];
  commentDataById: Record<string, object> = {};
  /** What reading word-processing content keeps; absent where that model is. */
  oReadResult = 'DocReadResult' in KweWord ? new (KweWord.DocReadResult as new () => object)() : undefined;
  maxZIndex = 0;

  velformContext: object | null = null;
  sdtPrWithFieldPath: Waiting<'sdtPr', FormControlPr>[] = [];
  fieldMasterMap: Record<string, FieldMaster | null> = {};
  fieldMastersWithUserMasterPath: Waiting<'fieldMaster', FieldMaster>[] = [];
  userMasterMap: Record<string, UserMaster | null> = {};
  fieldGroupsWithFieldMasterPath: Waiting<'fieldGroup', FieldGroup>[] = [];
  fieldWithFieldMastersPath: Waiting<'field', FormField>[] = [];
  userWithUserMastersPath: Waiting<'user', FormUser>[] = [];

  sharedStrings: unknown[] = [];
  row: object | null = null;
  cellValue: object | null = null;
  cellBase: object | null = null;
  drawingId: string | null = null;
  /** Reading a sheet in the background. */
  backgroundOpen = {
    readOnlyActive: false,
    readNextRows: Number.MAX_VALUE,
    maxTextIndex: 0,
    maxTextIndexReadBy: 10_000,
    sharedStringsState: { sharedStrings: null as unknown, reader: null as unknown, state: null as unknown },
  };

  layoutsMap: Record<string, object> = {};
  notesMastersMap: Record<string, object> = {};
  TablesMap: Record<string, object> = {};
  TableStylesMap: Record<string, object> = {};
  ConnectorsPr: object[] = [];

  /** Joins the parts of a fillable form once all of them were read. */
  assignFormLinks(): void {
    this.assignFieldsToSdt();
    this.assignUsersToFieldMasters();
    this.assignFieldsToFieldGroup();
    this.assignFieldsToFieldMasters();
    this.assignUsersToUserMasters();
    this.sdtPrWithFieldPath = [];
    this.fieldMasterMap = {};
    this.fieldMastersWithUserMasterPath = [];
    this.userMasterMap = {};
    this.fieldGroupsWithFieldMasterPath = [];
    this.fieldWithFieldMastersPath = [];
    this.userWithUserMastersPath = [];
  }

  assignFieldsToSdt(): void {
    assign(this.sdtPrWithFieldPath, this.fieldMasterMap, ({ sdtPr }, master) => sdtPr.SetFieldMaster?.(master));
  }

  assignUsersToFieldMasters(): void {
    assign(this.fieldMastersWithUserMasterPath, this.userMasterMap, ({ fieldMaster }, master) =>
      fieldMaster.setUserMaster?.(master),
    );
  }

  assignFieldsToFieldGroup(): void {
    assign(this.fieldGroupsWithFieldMasterPath, this.fieldMasterMap, ({ fieldGroup }, master) =>
      fieldGroup.addField(master),
    );
  }

  assignFieldsToFieldMasters(): void {
    assign(this.fieldWithFieldMastersPath, this.fieldMasterMap, ({ field }, master) => master.setLogicField(field));
  }

  assignUsersToUserMasters(): void {
    assign(this.userWithUserMastersPath, this.userMasterMap, ({ user }, master) => master.setUserId(user.Id));
  }
}
