import { historyitem_FormDocument_Roles } from '../../common/base/codes/historyItems.ts';
import { historyitem_type_FieldMaster, historyitem_type_UserMaster } from '../../common/base/codes/objectTypes.ts';
import { g_oIdCounter, g_oTableId, History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { given, list, nested, text } from '../../common/base/records/kinds.ts';
import { wordRecord } from '../../common/base/records/wordRecord.ts';
import { type CDocumentColor, documentColor } from '../../common/formatting/CDocumentColor.ts';
import { ValueRecord } from '../../common/formatting/ValueRecord.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';

// Who fills in which fields of a document. Without roles every form belongs to everybody.

/** What a role is called, and how its fields are marked. */
export class FormRole extends wordRecord({ Id: text, Name: given(text, () => ''), Color: documentColor }, ValueRecord) {
  static of(name: string, color?: CDocumentColor): FormRole {
    return Object.assign(new FormRole(), { Name: name, Color: color });
  }
}
export type PlainRole = Pick<FormRole, 'Name'> & Partial<Pick<FormRole, 'Id' | 'Color'>>;
type Maybe<T> = T | null | undefined;

/** Whoever has a role. It stays the same when the role is called another name. */
export class UserMaster {
  Id = g_oIdCounter.Get_NewId();
  role = '';
  color: CDocumentColor | undefined = undefined;

  constructor() {
    g_oTableId.Add(this, this.Id);
  }
  Get_Id(): string {
    return this.Id;
  }
  getRole(): string {
    return this.role;
  }
  getColor(): CDocumentColor | undefined {
    return this.color;
  }
  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_UserMaster);
    writer.WriteString2(this.Id);
  }
  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
  }
}
registerObjectClass(historyitem_type_UserMaster, () => new UserMaster());

/** Ties a form to those who fill it in. */
export class FieldMaster {
  Id = g_oIdCounter.Get_NewId();
  private logicField: object | null = null;

  constructor(private readonly users: UserMaster[] = []) {
    g_oTableId.Add(this, this.Id);
  }
  Get_Id(): string {
    return this.Id;
  }
  getUserCount(): number {
    return this.users.length;
  }
  getUser(index: number): UserMaster | null {
    return this.users[index] ?? null;
  }
  /** A role that the document has no more fills in nothing. */
  getFirstUser(): UserMaster | null {
    return this.users.find((user) => user.getRole()) ?? null;
  }
  /** The form in the text. */
  getLogicField(): object | null {
    return this.logicField;
  }
  setLogicField(form: object | null): void {
    this.logicField = form;
  }
  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_FieldMaster);
    writer.WriteString2(this.Id);
    writer.WriteLong(this.users.length);
    for (const user of this.users) writer.WriteString2(user.Id);
  }
  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      const user = g_oTableId.Get_ById<UserMaster>(reader.GetString2());
      if (user) this.users.push(user);
    }
  }
}
registerObjectClass(historyitem_type_FieldMaster, () => new FieldMaster());

export class Role {
  constructor(private readonly userMaster: UserMaster) {}
  getRole(): string {
    return this.userMaster.getRole();
  }
  getColor(): CDocumentColor | undefined {
    return this.userMaster.getColor();
  }
  getUserMaster(): UserMaster {
    return this.userMaster;
  }
}

const CChangesRoles = propertyChange(
  historyitem_FormDocument_Roles,
  list(nested(() => FormRole)),
  (document: FormDocument, roles) => document.take(roles ?? []),
  { noLayout: true },
);

/** The roles of a document. */
export class FormDocument {
  readonly Id = g_oIdCounter.Get_NewId();
  private roles: readonly Role[] = [];
  /** Whose fields are being filled in; none stands for everybody's. */
  private current: string | null = null;

  constructor() {
    g_oTableId.Add(this, this.Id);
  }
  Get_Id(): string {
    return this.Id;
  }

  getRole(name: Maybe<string>): Role | null {
    return this.roles.find((role) => role.getRole() === name) ?? null;
  }
  /** The role that new forms get. */
  getDefaultRole(): Role | null {
    return this.roles[0] ?? null;
  }
  getCurrentRole(): string | null {
    return this.getRole(this.current)?.getRole() ?? null;
  }
  setCurrentRole(name: string | null): void {
    this.current = name;
  }
  getCurrentUserMaster(): UserMaster | null {
    return this.getRole(this.current)?.getUserMaster() ?? null;
  }

  createFieldMaster(user: UserMaster): FieldMaster {
    return new FieldMaster([user]);
  }

  /** The roles as plain values, to be changed and handed back to `setRoles`. */
  describeRoles(): FormRole[] {
    return this.roles.map((role) => {
      const { Id, role: name, color } = role.getUserMaster();
      return Object.assign(FormRole.of(name, color?.Copy()), { Id });
    });
  }

  /** A role with the id of one that exists is that one, whatever it is called now. */
  setRoles(given: readonly PlainRole[]): void {
    const roles = given.map(({ Id, Name, Color }) => Object.assign(FormRole.of(Name, Color), { Id }));
    for (const role of roles) role.Id ??= new UserMaster().Id;
    History.Add(new CChangesRoles(this, this.describeRoles(), roles));
    this.take(roles);
  }

  take(given: readonly FormRole[]): void {
    // Forms of a role that goes belong to everybody, until it comes back.
    for (const role of this.roles) Object.assign(role.getUserMaster(), { role: '', color: undefined });
    this.roles = given.flatMap(({ Id, Name, Color }) => {
      const user = g_oTableId.Get_ById<UserMaster>(Id ?? '');
      return user ? new Role(Object.assign(user, { role: Name, color: Color?.Copy() })) : [];
    });
  }
}
