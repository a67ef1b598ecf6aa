import { defaultRatioClass, ratioOfClass } from '../boot/scaling.ts';
import { notify } from '../core/dom.ts';
import { Common } from '../core/namespaces.ts';

declare module '../core/namespaces.ts' {
  interface CommonUI {
    Scaling: ScalingService;
  }
}

/** The first pixel-ratio class in a text of classes, if the interface knows it. */
function ratioClassIn(classes: string): string {
  const name = /pixel-ratio__[\w-]+/.exec(classes)?.[0] ?? '';
  return ratioOfClass(name) === undefined ? defaultRatioClass : name;
}

/** The pixel ratio for which the interface is drawn. Elements with the attribute "ratio" hear of its changes. */
export class ScalingService {
  #current: string;

  constructor(private readonly body: HTMLElement) {
    this.#current = ratioClassIn(body.className);
    new MutationObserver(() => this.update()).observe(body, { attributeFilter: ['class'] });
  }

  private update(): void {
    const name = ratioClassIn(this.body.className);
    if (name === this.#current) return;
    const ratio = ratioOfClass(name);
    for (const element of this.body.querySelectorAll('[ratio]')) notify(element, 'app:scaling', { ratio }, false);
    this.#current = name;
  }

  currentRatio(): number {
    return ratioOfClass(this.#current) ?? 1;
  }

  currentRatioSelector(): string {
    return this.#current;
  }
}

/** Starts the service of the page. */
export function startScaling(): ScalingService {
  return (Common.UI.Scaling = new ScalingService(document.body));
}
