/** Values that are more than text can say, by the names of the only fields that stand for them. */
export const marks = { handle: '\0w', none: '\0u', number: '\0n', date: '\0d', callback: '\0f' } as const;

/**
 * The side of scripts. Each class has the methods of its twin on the page, and asks that to do them: values cross as text.
 * It runs in the interpreter, where it makes the classes, the global object `Api` and a console.
 */
export const prelude = String.raw`(function (call, log, classesText, apiName) {
  'use strict';
  const ids = new WeakMap();
  const twins = new Map();
  const callbacks = [];
  const classes = Object.create(null);
  const { stringify, parse } = JSON;
  const { Date } = globalThis;
  const encode = (value, areDatesTexts) =>
    stringify(value, function (key, one) {
      if (!areDatesTexts && this[key] instanceof Date) return { '\0d': String(this[key].getTime()) };
      if (one === undefined) return { '\0u': 1 };
      if (typeof one === 'function') return { '\0f': callbacks.push(one) - 1 };
      if (typeof one === 'number' && !Number.isFinite(one)) return { '\0n': String(one) };
      if (typeof one === 'bigint' || typeof one === 'symbol') return String(one);
      return typeof one === 'object' && one !== null && ids.has(one) ? { '\0w': ids.get(one) } : one;
    });
  const isSimple = (one) => typeof one === 'string' || typeof one === 'boolean' || Number.isFinite(one);
  const handleStart = stringify({ '\0w': 0 }).slice(0, -2);
  // Most calls are given one wrapper or plain values.
  const encodeAll = (values) => {
    const id = values.length === 1 ? ids.get(values[0]) : undefined;
    if (id !== undefined) return '[' + handleStart + id + '}]';
    for (const one of values) if (!isSimple(one)) return encode(values);
    return stringify(values);
  };
  const twinOf = (name, id) => {
    if (!twins.has(id)) {
      const twin = Object.create(classes[name].prototype);
      ids.set(twin, id);
      twins.set(id, twin);
    }
    return twins.get(id);
  };
  const twinOfText = (text) => {
    const one = parse(text);
    return twinOf(one.name, one['\0w']);
  };
  const decode = (text) =>
    text.startsWith(handleStart)
      ? twinOfText(text)
      : text.includes('\\u0000')
      ? parse(text, (key, one) => {
          if (typeof one !== 'object' || one === null) return one;
          if ('\0w' in one) return twinOf(one.name, one['\0w']);
          if ('\0n' in one) return Number(one['\0n']);
          return '\0u' in one ? undefined : one;
        })
      : parse(text);
  const ask = (self, name, args) => {
    // One text crosses faster than three.
    const answer = call((ids.get(self) ?? -1) + ' ' + name + ' ' + encodeAll(args));
    if (answer[0] === '!') throw new Error(answer.slice(1));
    return decode(answer);
  };
  const define = (target, name, value) => Object.defineProperty(target, name, { value });
  const refuse = (message) =>
    new Proxy(Object.prototype, {
      get: (known, key) =>
        typeof key === 'symbol' || key in known
          ? known[key]
          : () => {
              throw new Error(message);
            },
    });
  for (const { name, base, classType, methods, missing } of parse(classesText)) {
    const parent = base ? classes[base] : Object;
    const Class = {
      [name]: class extends parent {
        constructor() {
          super();
          throw new TypeError(name + ' is made by Api');
        }
      },
    }[name];
    define(Class.prototype, 'GetClassType', () => classType);
    for (const method of methods)
      define(Class.prototype, method, function (...args) {
        return ask(this, method, args);
      });
    if (missing) Object.setPrototypeOf(Class.prototype, refuse(missing));
    classes[name] = Class;
    if (name !== apiName) define(globalThis, name, Class);
  }
  define(globalThis, 'Api', twinOf(apiName, 0));
  const line = (...values) => log(values.map((one) => (typeof one === 'string' ? one : encode(one, true))).join(' '));
  define(globalThis, 'console', Object.freeze({ log: line, info: line, warn: line, error: line }));
  return {
    finish: (value) => encode(value, true),
    run: (index, args) => encode(callbacks[index](...decode(args))),
  };
})`;
