import { describe, expect, test, vi } from 'vitest';
import { Application } from './Application.ts';
import { Collection } from './Collection.ts';
import { Controller } from './Controller.ts';
import { EventBus } from './EventBus.ts';
import { Events } from './Events.ts';
import { GatewayChannel } from './Gateway.ts';
import type { Model } from './Model.ts';
import { html, raw } from './markup.ts';
import { defineNotificationCenter } from './NotificationCenter.ts';

describe('Events', () => {
  test('calls listeners in order, with what was triggered; one added meanwhile hears only the next event', () => {
    const events = new Events();
    const heard: string[] = [];
    events.on('a', (value: string) => {
      heard.push(`first ${value}`);
      events.once('a', () => heard.push('late'));
    });
    events.on({ a: (value: string) => heard.push(`second ${value}`) });
    events.on('all', (name: string) => heard.push(`all ${name}`));
    events.trigger('a', 1);
    expect(heard).toEqual(['first 1', 'second 1', 'all a']);
    events.trigger('a', 2);
    expect(heard.slice(3)).toEqual(['first 2', 'second 2', 'late', 'all a']);
  });

  test('forgets a listener by name, function or context', () => {
    const events = new Events();
    const listener = vi.fn();
    const context = {};
    events.on('a b', listener, context);
    events.off('a', listener);
    events.trigger('a');
    expect(listener).not.toHaveBeenCalled();
    events.trigger('b');
    events.off(null, null, context);
    events.trigger('b');
    expect(listener).toHaveBeenCalledTimes(1);
  });
});

test('a collection hears its models, keeps its order, and tells what changes', () => {
  const list = new Collection<{ id: number; name: string }>([], { comparator: (a, b) => a.get('id') - b.get('id') });
  const heard: unknown[] = [];
  list.on('add', (model: Model, _list: unknown, { index }: { index: number }) => heard.push(['add', model.id, index]));
  list.on('change:name', (_model: Model, value: string) => heard.push(value));
  list.on('remove', (_model: Model, _list: unknown, { index }: { index: number }) => heard.push(['remove', index]));
  list.add([
    { id: 2, name: 'b' },
    { id: 1, name: 'a' },
  ]);
  const first = list.get(1)!;
  first.set('name', 'A');
  first.set('name', 'A');
  expect(first.previous('name')).toBe('a');
  list.remove(first);
  first.set('name', 'gone');
  expect(heard).toEqual([['add', 2, 1], ['add', 1, 0], 'A', ['remove', 0]]);
  expect(list.findWhere({ name: 'b' })?.id).toBe(2);
});

test('a template escapes values, joins lists and leaves out what is missing', () => {
  const items = ['<a>', undefined, false, html`<b>${'&'}</b>`, raw('<i>')];
  expect(html`<p title="${'"x"'}">${items}</p>`.text).toBe('<p title="&quot;x&quot;">&lt;a&gt;<b>&amp;</b><i></p>');
});

test('the hub is made once', () => {
  const common = {};
  const hub = defineNotificationCenter(common);
  expect(() => defineNotificationCenter(common)).toThrow('Native Common.NotificationCenter instance already defined.');
  expect(common).toEqual({ NotificationCenter: hub });
});

test('an event of a view reaches controllers with its list spread out', () => {
  const bus = new EventBus();
  const receiver = { heard: [] as unknown[] };
  const listener = function (this: typeof receiver, ...args: unknown[]): void {
    this.heard.push(args);
  };
  bus.addListeners({ Toolbar: { pick: listener } }, receiver);
  bus.fireEvent('Toolbar', 'pick', [1, 2]);
  bus.fireEvent('Other', 'pick', [3]);
  bus.fireEvent(null, 'pick', [4]);
  expect(receiver.heard).toEqual([[1, 2]]);
});

describe('Application', () => {
  class Main extends Controller {
    override collections = ['Users'];
    order: string[] = [];
    override initialize(): void {
      this.order.push('initialize');
    }
    override onLaunch(): void {
      this.order.push('launch');
    }
  }
  class Users extends Events {}

  test('is its own namespace, finds plain and dotted names, and shares collections', () => {
    const application = new Application('DE');
    Object.assign(application.Controllers, { Main });
    Object.assign(application.Collections, { Users });
    vi.stubGlobal('Somewhere', { Controllers: { Second: Main } });
    application.start(['Main', 'Somewhere.Controllers.Second']);
    expect((globalThis as Record<string, unknown>)['DE']).toBe(application);
    const ids = Object.entries(application.controllers).map(([id, controller]) => [id, controller?.id]);
    expect(ids).toEqual([
      ['Main', 'Main'],
      ['Somewhere.Controllers.Second', 'Somewhere.Controllers.Second'],
    ]);
    expect((application.controllers['Main'] as Main).order).toEqual(['initialize', 'launch']);
    expect(application.getCollection('Users')).toBeInstanceOf(Users);
    expect(() => application.initializeControllers(['Missing'])).toThrow('There is no controller Missing.');
    vi.unstubAllGlobals();
  });
});

test('the gateway hears its embedder alone, and answers under the name of its frame', () => {
  const posted: unknown[] = [];
  const parent = { postMessage: (message: string, origin: string) => posted.push([JSON.parse(message), origin]) };
  let receive = (_event: object): void => {};
  const frame = { addEventListener: (_type: string, handler: typeof receive) => (receive = handler) };
  const gateway = new GatewayChannel();
  gateway.init(frame as unknown as Window, { target: parent, origin: 'https://host', frameEditorId: 'place' });
  const heard: unknown[] = [];
  gateway.on('processmouse', (data: unknown) => heard.push(data));
  const command = (data: number): string => JSON.stringify({ command: 'processMouse', data });
  receive({ source: parent, origin: 'https://host', data: command(1) });
  receive({ source: parent, origin: 'https://other', data: command(2) });
  receive({ source: {}, origin: 'https://host', data: command(3) });
  receive({ source: parent, origin: 'https://host', data: 'no JSON' });
  receive({ source: parent, origin: 'https://host', data: 'null' });
  expect(heard).toEqual([1]);
  gateway.requestSaveAs('u', 't', 'docx');
  expect(posted).toEqual([
    [
      { event: 'onRequestSaveAs', data: { url: 'u', title: 't', fileType: 'docx' }, frameEditorId: 'place' },
      'https://host',
    ],
  ]);
});
