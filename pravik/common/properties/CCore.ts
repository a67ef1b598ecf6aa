import { c_oMainTables } from '../base/codes/binary/mainTables.ts';
import { historyitem_Core_Props } from '../base/codes/historyItems.ts';
import { historyitem_type_Core } from '../base/codes/objectTypes.ts';
import { History } from '../base/globals.ts';
import { registerObjectClass } from '../base/ids/objectClasses.ts';
import type { KeptItems } from '../base/records/keptItems.ts';
import type { FieldKind } from '../base/records/record.ts';
import type { EditorApi } from '../base/services.ts';
import { CBaseFormatObject } from '../format/base/CBaseObject.ts';
import { readDouble, readString, writeDouble, writeString } from '../format/base/historyValues.ts';
import type { PptyReader } from '../format/base/ppty.ts';
import { registerChange } from '../history/changes/CChangesBase.ts';
import { CChangesBaseProperty, type Maybe } from '../history/changes/CChangesBaseProperty.ts';
import { CLock, c_oKweLockTypes, type LockType } from '../history/coediting/CLock.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import {
  readTable,
  type StreamTable,
  type StreamWriter,
  streamDate,
  streamText,
  writeMainTable,
} from './streamTable.ts';

export const textNames = [
  'category',
  'contentStatus',
  'creator',
  'description',
  'identifier',
  'keywords',
  'language',
  'lastModifiedBy',
  'revision',
  'subject',
  'title',
  'version',
] as const;
export const dateNames = ['created', 'lastPrinted', 'modified'] as const;

type TextName = (typeof textNames)[number];
type DateName = (typeof dateNames)[number];

/** The core properties of a document; null where one is not given. */
export type CoreProps = Record<TextName, string | null> & Record<DateName, Date | null>;

function propsOf(object: Partial<CoreProps>): CoreProps {
  const names = [...textNames, ...dateNames];
  return Object.fromEntries(names.map((name) => [name, object[name] ?? null])) as unknown as CoreProps;
}

const coreProps: FieldKind<CoreProps> = {
  copy: (props) => ({ ...props }),
  isEqual: (first, second) =>
    textNames.every((name) => first[name] === second[name]) &&
    dateNames.every((name) => first[name]?.getTime() === second[name]?.getTime()),
  write(writer, props) {
    for (const name of textNames) writeString(writer, props[name]);
    for (const name of dateNames) writeDouble(writer, props[name]?.getTime());
  },
  read(reader) {
    const props = propsOf({});
    for (const name of textNames) props[name] = readString(reader) ?? null;
    for (const name of dateNames) {
      const time = readDouble(reader);
      props[name] = time === undefined ? null : new Date(time);
    }
    return props;
  },
};

/** All core properties before and after a change. */
export class CChangesCorePr extends CChangesBaseProperty<CCore, CoreProps> {
  protected readonly kind = coreProps;

  constructor(core: CCore, before?: Maybe<Partial<CoreProps>>, after?: Maybe<Partial<CoreProps>>) {
    super(core, before && propsOf(before), after && propsOf(after));
  }

  protected private_SetValue(props: Maybe<CoreProps>): void {
    Object.assign(this.Class, propsOf(props ?? {}));
  }

  override IsNeedRecalculate(): boolean {
    return false;
  }
}
registerChange(historyitem_Core_Props, CChangesCorePr);

const streamTable: StreamTable = {
  attributes: {
    0: ['title', streamText],
    1: ['creator', streamText],
    2: ['lastModifiedBy', streamText],
    3: ['revision', streamText],
    4: ['created', streamDate],
    5: ['modified', streamDate],
  },
  parts: {
    0: {
      attributes: {
        6: ['category', streamText],
        7: ['contentStatus', streamText],
        8: ['description', streamText],
        9: ['identifier', streamText],
        10: ['keywords', streamText],
        11: ['language', streamText],
        12: ['lastPrinted', streamDate],
        13: ['subject', streamText],
        14: ['version', streamText],
      },
    },
  },
};

type Getters = { [Name in keyof CoreProps as `kwe_get${Capitalize<Name>}`]: () => CoreProps[Name] };

export interface CCore extends CoreProps, Getters {}

/** The core properties of a document: its title, its authors, its dates. */
export class CCore extends CBaseFormatObject {
  Lock = new CLock();
  lockType: LockType = c_oKweLockTypes.kLockTypeNone;
  /** What came with the record that the class does not know. */
  kept: KeptItems | undefined;
  /** What the last binary says of its making. */
  private written: Partial<CoreProps> = {};

  constructor() {
    super();
    Object.assign(this, propsOf({}));
  }

  override getObjectType(): number {
    return historyitem_type_Core;
  }

  /** All properties as an object of their own. */
  get props(): CoreProps {
    return propsOf(this);
  }

  /** Takes all properties of the object; one that it lacks is no longer given. */
  setProps(props: Partial<CoreProps>): void {
    History.Add(new CChangesCorePr(this, this, props));
    Object.assign(this, propsOf(props));
  }

  override fillObject(copy: this): void {
    copy.setProps(this);
    copy.kept = this.kept;
  }

  /** A copy that nobody else knows of. */
  copy(): CCore {
    return ExecuteNoHistory(() => this.createDuplicate(), this, []);
  }

  fromStream({ stream }: PptyReader): void {
    readTable(this, streamTable, stream);
  }

  /** Writes the properties as a main table of their own: saved by this user, now, for one more time. */
  toStream(writer: StreamWriter, api?: Pick<EditorApi, 'DocInfo'> | null): void {
    this.written = {
      lastModifiedBy: api?.DocInfo?.get_UserName() ?? null,
      revision: String((Number.parseInt(this.revision ?? '', 10) || 0) + 1),
      modified: new Date(),
    };
    const saved = { ...propsOf(this), ...this.written, kept: this.kept };
    writeMainTable(saved, streamTable, writer, c_oMainTables.Core);
  }

  /** Somebody has the file that was made last: the next one comes after it. */
  onSaved(): void {
    Object.assign(this, this.written);
  }
}
registerObjectClass(historyitem_type_Core, () => new CCore());

for (const name of [...textNames, ...dateNames]) {
  Object.defineProperty(CCore.prototype, `kwe_get${name[0]!.toUpperCase()}${name.slice(1)}`, {
    value(this: CCore) {
      return this[name];
    },
  });
}
