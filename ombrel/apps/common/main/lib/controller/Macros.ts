/*
 * Offers the macros of a document in a dialog and decides when they may run. Two ways lead to a
 * run: the content is ready and some macros are marked for autostart, or the engine asks for one
 * by name. Both end in `ask`, which starts scripts at once if the same ones were accepted before,
 * and otherwise shows a tip and waits for an answer. `setApi` has to come first, as nothing opens
 * or runs without the engine. The host's `init` message can hide the button and stop both ways.
 */
import { sha512 } from '@noble/hashes/sha2.js';
import type { MacroRecorder } from '#pravik/common/macros/MacroRecorder.ts';
import { type Macro, parseMacros } from '#pravik/common/macros/macroList.ts';
import { loadDialog } from '../component/loadPart.ts';
import { warning } from '../component/messageBoxes.ts';
import { SynchronizeTip } from '../component/SynchronizeTip.ts';
import { Controller } from '../core/Controller.ts';
import { Gateway } from '../core/Gateway.ts';
import { localStorage } from '../core/localStorage.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { texts } from '../util/Locale.ts';
import type { MacroApi } from '../view/macros/MacrosDialog.ts';

declare module '../core/Application.ts' {
  interface ApplicationControllers {
    Macros: Macros;
  }
}

const t = texts('Common.Controllers.Macros', {
  capMacros: 'Macros',
  tipMacros: 'Scripts that stay with the document',
  textTitle: 'This document has macros that want to start',
  textAsk: 'Macros can change this document, and nothing else. Start them only if you know who wrote them.',
  textRun: 'Run',
  textShow: 'Show them first',
  textAskDrawing: 'This drawing runs the macro “{0}”',
  textOther: 'This runs a macro of another program, which can’t run here.',
  textFailed: 'The macro “{0}” has ended with an error: {1}',
});

/** So many answers are remembered. */
const mostAnswers = 50;
const allowedKey = (): string => `${localStorage.getPrefix()}macros-allowed`;

/** What tells these scripts from all others. */
const markOf = (macros: readonly Macro[]): string =>
  Array.from(sha512(new TextEncoder().encode(JSON.stringify(macros.map(({ value }) => value)))), (byte) =>
    byte.toString(16).padStart(2, '0'),
  ).join('');

/**
 * A missing entry, broken JSON or a value that is no array gives an empty list, so that unreadable
 * storage leads to a new question and not to an error.
 */
function allowed(): string[] {
  try {
    const marks: unknown = JSON.parse(localStorage.getItem(allowedKey()) ?? '[]');
    return Array.isArray(marks) ? marks.filter((mark) => typeof mark === 'string') : [];
  } catch {
    return [];
  }
}

interface ScriptedApi extends MacroApi {
  readonly isViewMode: boolean;
  kwe_registerCallback(name: string, callback: (...args: never[]) => void): void;
  getMacroRecorder?(): MacroRecorder;
}

/** The scripts that a document carries along: people write and start them, and none starts by itself. */
export class Macros extends Controller {
  private api: ScriptedApi | null = null;
  private tip: SynchronizeTip | null = null;
  /** The host can want no scripts of documents at all. */
  private isAllowed = true;

  override onLaunch(): void {
    const { toolbar } = this.getApplication().getController('Toolbar')!;
    const options = { cls: 'btn-toolbar x-huge icon-top', caption: t.capMacros };
    const button = toolbar.addButton('macros', 'btn-macros', t.tipMacros, options);
    button.on('click', () => void this.open());
    Gateway.on('init', ({ config }: { config?: { macros?: boolean } }) => {
      // Only an explicit false switches macros off: a message without `config`, or without
      // `macros` in it, leaves them on.
      this.isAllowed = config?.macros !== false;
      button.setVisible(this.isAllowed);
      this.getApplication().getController('ViewTab')?.showMacroButtons(this.isAllowed);
    });
  }

  setApi(api: ScriptedApi): void {
    this.api = api;
    api.kwe_registerCallback('kwe_onDocumentContentReady', () => this.askForStart());
    api.kwe_registerCallback('kwe_onMacroRecording', (inProgress: boolean, isPaused: boolean) =>
      this.getApplication().getController('ViewTab')?.updateMacroState(inProgress, isPaused),
    );
    api.kwe_registerCallback('kwe_onRunMacro', (name: string) => this.runNamed(name));
    api.kwe_registerCallback('kwe_onMacroRecorded', (script: string) => void this.open(script));
  }

  // Recording

  switchRecording(): void {
    // Before `setApi`, or with an engine that has no recorder, this is undefined: nothing is
    // recorded then, but `edit:complete` is still sent.
    const recorder = this.api?.getMacroRecorder?.();
    if (recorder?.isInProgress()) recorder.stop();
    else void recorder?.start();
    NotificationCenter.trigger('edit:complete', this);
  }

  switchPause(): void {
    const recorder = this.api?.getMacroRecorder?.();
    if (recorder?.isWaiting()) recorder.resume();
    else recorder?.pause();
    NotificationCenter.trigger('edit:complete', this);
  }

  /** Shows the macros of the document, with a new one of the given script. */
  async open(script?: string): Promise<void> {
    const { api } = this;
    const module = api && (await loadDialog(() => import('../view/macros/MacrosDialog.ts')));
    if (module) new module.MacrosDialog({ api, ...(script !== undefined && { script }) }).show();
  }

  /** A click on a drawing runs a macro. */
  private runNamed(name: string): void {
    if (!this.isAllowed || !this.api) return;
    // What the engine calls a name is compared with the macro's guid; the tip shows the readable
    // name.
    const macro = parseMacros(this.api.pluginMethod_GetMacros()).macrosArray.find(({ guid }) => guid === name);
    if (macro) this.ask([macro], t.textAskDrawing.replace('{0}', macro.name));
    else warning({ msg: t.textOther });
  }

  /** Macros of a document start only once somebody has said so, on this device and for these scripts. */
  private askForStart(): void {
    // An open tip asks about scripts found earlier, so it goes even when there is nothing new to
    // ask.
    this.tip?.close();
    this.tip = null;
    const { api } = this;
    if (!this.isAllowed || !api || api.isViewMode) return;
    const macros = parseMacros(api.pluginMethod_GetMacros()).macrosArray.filter(({ autostart }) => autostart);
    if (macros.length > 0) this.ask(macros, t.textTitle);
  }

  private ask(macros: readonly Macro[], header: string): void {
    this.tip?.close();
    // The mark is a SHA-512 of the scripts' texts in their order. A changed character, one more
    // macro or another order gives another mark and so a new question; a changed name does not.
    // The texts are hashed as a JSON array, so “ab”, “c” and “a”, “bc” differ.
    const mark = markOf(macros);
    // A yes holds for exactly this set: having accepted three autostart macros together does not
    // cover one of them when a drawing runs it alone.
    if (allowed().includes(mark)) {
      void this.start(macros);
      return;
    }
    const tip = new SynchronizeTip({
      target: document.body,
      header,
      text: t.textAsk,
      textButton: t.textRun,
      textLink: t.textShow,
      extCls: 'no-arrow',
      placement: 'top',
      position: { bottom: 92 },
      style: 'max-width: min(420px, 92vw);',
    });
    this.tip = tip;
    // Without `run` the tip only closes. Nothing is remembered then, nor when the scripts are
    // shown first, so the same question comes again next time.
    const answer = (run?: () => void) => (): void => {
      tip.close();
      this.tip = null;
      run?.();
    };
    tip.on('closeclick', answer());
    tip.on(
      'dontshowclick',
      answer(() => void this.open()),
    );
    tip.on(
      'buttonclick',
      answer(() => {
        // The list is read again at the click, to keep marks stored while the tip was open. The
        // newest stands last: with 50 stored, the new one makes 51 and the oldest is dropped.
        localStorage.setItem(allowedKey(), JSON.stringify([...allowed(), mark].slice(-mostAnswers)));
        void this.start(macros);
      }),
    );
    tip.show();
  }

  private async start(macros: readonly Macro[]): Promise<void> {
    for (const { name, value } of macros) {
      // The next macro waits until this one has ended. An error that is handed back is shown and
      // does not stop those that follow.
      const { error } = await this.api!.runScript(value);
      if (error !== undefined) warning({ msg: t.textFailed.replace('{0}', name).replace('{1}', error) });
    }
  }
}
