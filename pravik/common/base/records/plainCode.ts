import type { FieldList, RecordCode, SharedCode } from './record.ts';

// Sources and tests make the code of a table when its class is declared. Built pages may not run code from text: the build
// puts a module in place of this one that holds the code of all tables, as `tableTexts` has it.

/** The code of the tables so far, by what it depends on. */
export const tableTexts = new Map<string, string>();

function textOf(fields: FieldList): string {
  const kinds = fields.map((_, i) => `const k${i} = fields[${i}][1];`);
  const start = fields.map(([name, kind], i) => `r.${name} = ${kind.initial ? `k${i}.initial()` : 'undefined'};`);
  const copy = fields.map(([name, kind], i) =>
    kind.isPlain ? `t.${name} = s.${name};` : `v = s.${name}; t.${name} = v == null ? v : k${i}.copy(v);`,
  );
  const overlay = fields.flatMap(([name, kind], i) => {
    if (kind.isLocal) return [];
    const value = kind.isPlain ? 'v' : `put(k${i}, r.${name}, v)`;
    const ofNull = kind.isNullable ? 'v' : kind.nullUnsets ? 'undefined' : undefined;
    return ofNull
      ? `v = o.${name}; if (v !== undefined) r.${name} = v === null ? ${ofNull} : ${value};`
      : `v = o.${name}; if (v !== undefined && v !== null) r.${name} = ${value};`;
  });
  const equal = fields.flatMap(([name, kind], i) =>
    kind.isLocal ? [] : [`(a.${name} === b.${name} || same(k${i}, a.${name}, b.${name}))`],
  );
  return `const { same, put, mergeKept, isSameKept } = shared;
${kinds.join('\n')}
return {
  fields,
  start(r) { ${start.join('\n')} r.kept = undefined; },
  copyFields(t, s) { let v; ${copy.join('\n')} t.kept = s.kept; },
  overlay(r, o) { let v; ${overlay.join('\n')} if (o.kept) r.kept = mergeKept(r.kept, o.kept); },
  isEqual(a, b) { return ${[...equal, '(a.kept === b.kept || isSameKept(a.kept, b.kept))'].join(' && ')}; },
};`;
}

const identifier = /^[A-Za-z_$][\w$]*$/;

/** The code of a table as somebody would write it by hand; none when a field has a name that code cannot have. */
export function plainCode(shape: string, fields: FieldList, shared: SharedCode): RecordCode | undefined {
  if (!fields.every(([name]) => identifier.test(name))) return undefined;
  const text = textOf(fields);
  tableTexts.set(shape, text);
  return new Function('fields', 'shared', `'use strict';\n${text}`)(fields, shared) as RecordCode;
}
