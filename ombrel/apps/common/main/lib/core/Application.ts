import type { Controller, ControllerOptions } from './Controller.ts';
import type { Events } from './Events.ts';
import { Common } from './namespaces.ts';

/** The controllers that an editor can have, by id. Each declares itself here. */
export interface ApplicationControllers {}

type Class = new (...args: never[]) => object;
export type ClassKind = 'controller' | 'view' | 'model' | 'collection';

/** The global name of each editor's application. */
export const editorNames = {
  DE: 'Document',
  PE: 'Presentation',
  SSE: 'Spreadsheet',
  PDFE: 'PDF',
  VE: 'Visio',
} as const;
export type EditorName = keyof typeof editorNames;

const scope = globalThis as { [name: string]: unknown };

/** The editor's application, which is also its namespace: `DE.Controllers.Main` is a class, `DE.getController('Main')` its one object. */
export class Application {
  /** For each kind of class, the namespace that holds it. */
  readonly allocationMap: Readonly<Record<ClassKind, string>> = {
    controller: 'Controllers',
    view: 'Views',
    model: 'Models',
    collection: 'Collections',
  };
  Controllers: Record<string, Class | undefined> = {};
  Views: Record<string, Class | undefined> = {};
  Models: Record<string, Class | undefined> = {};
  Collections: Record<string, Class | undefined> = {};

  controllers: Record<string, Controller | undefined> = {};
  models: Record<string, Class> = {};
  collections: Record<string, Events> = {};
  /** What is loaded once the document can be worked on. */
  postLaunchScripts: (() => Promise<unknown>)[] = [];

  constructor(readonly nameSpace: EditorName) {}

  createApplicationNamespace(): void {
    scope['Common'] = Common;
    scope[this.nameSpace] = this;
  }

  /** A dotted name is found from the global scope, a plain one in the editor's own namespace. */
  getClasseRefs(kind: ClassKind, names: readonly string[]): Class[] {
    return names.map((name) => {
      const own = this[this.allocationMap[kind] as 'Controllers' | 'Views' | 'Models' | 'Collections'];
      const found = name.includes('.')
        ? name.split('.').reduce<unknown>((part, key) => (part as Record<string, unknown> | undefined)?.[key], scope)
        : own[name];
      if (typeof found !== 'function') throw new Error(`There is no ${kind} ${name}.`);
      return found as Class;
    });
  }

  initializeControllers(ids: readonly string[]): void {
    this.controllers = {};
    for (const id of ids) {
      const [ControllerClass] = this.getClasseRefs('controller', [id]);
      const options: ControllerOptions = { id, application: this };
      const controller = new (ControllerClass as new (options: ControllerOptions) => Controller)(options);
      controller.views = this.getClasseRefs('view', controller.views as string[]) as never;
      this.getClasseRefs('model', controller.models).forEach((model, index) => {
        this.models[controller.models[index]!] = model;
      });
      this.buildCollections(controller.collections);
      this.controllers[id] = controller;
    }
  }

  /** Every controller that asks for a collection gets the same one. */
  buildCollections(names: readonly string[]): void {
    this.getClasseRefs('collection', names).forEach((CollectionClass, index) => {
      this.collections[names[index]!] ??= new CollectionClass() as Events;
    });
  }

  /** Makes the controllers and launches them, in this order. */
  start(ids: readonly string[]): void {
    this.createApplicationNamespace();
    this.initializeControllers(ids);
    const controllers = Object.values(this.controllers);
    for (const controller of controllers) controller?.initialize();
    for (const controller of controllers) controller?.onLaunch();
  }

  /** The editor's controller of this id; some editors lack some. One that editors have their own of is asked for with its class. */
  getController<C extends Controller>(id: string, OwnClass: abstract new (...args: never[]) => C): C | undefined;
  getController<Id extends keyof ApplicationControllers>(id: Id): ApplicationControllers[Id] | undefined;
  getController(id: string, OwnClass?: abstract new (...args: never[]) => Controller): Controller | undefined {
    const controller = this.controllers[id];
    return OwnClass && !(controller instanceof OwnClass) ? undefined : controller;
  }

  getCollection<C extends Events>(name: string): C {
    return this.collections[name] as C;
  }
}

/** The application that runs in this frame. */
export function runningApplication(): Application | undefined {
  const name = Object.keys(editorNames).find((editor) => scope[editor]);
  return name ? (scope[name] as Application) : undefined;
}
