import { defaultKeymap, history, historyKeymap, indentWithTab, redo, undo } from '@codemirror/commands';
import { javascript } from '@codemirror/lang-javascript';
import { bracketMatching, indentOnInput, indentUnit, syntaxHighlighting } from '@codemirror/language';
import { Compartment, EditorState } from '@codemirror/state';
import {
  drawSelection,
  EditorView,
  highlightActiveLine,
  highlightActiveLineGutter,
  keymap,
  lineNumbers,
} from '@codemirror/view';
import { classHighlighter } from '@lezer/highlight';
import { Themes } from '../../controller/Themes.ts';
import { Events } from '../../core/Events.ts';

/** A place in a text; lines and columns count from 1. */
export interface CodePosition {
  row: number;
  column: number;
}

/**
 * A field for scripts: "ready" tells that it can be used, "change" (text, position) what somebody has typed. Its colours
 * stand in the page's styles.
 */
export class CodeEditor extends Events {
  private readonly theme = new Compartment();
  private readonly view: EditorView;

  constructor(parent: HTMLElement, label: string) {
    super();
    this.view = new EditorView({ parent, state: this.stateOf('', label) });
    // Keys belong to the text: Enter breaks its lines. Escape leaves it, for those who have no mouse.
    parent.addEventListener('keydown', (event) => {
      event.stopPropagation();
      if (event.key === 'Escape') this.trigger('leave');
    });
    queueMicrotask(() => this.trigger('ready'));
    this.label = label;
  }
  private readonly label: string;

  private stateOf(doc: string, label: string): EditorState {
    return EditorState.create({
      doc,
      extensions: [
        lineNumbers(),
        highlightActiveLineGutter(),
        highlightActiveLine(),
        history(),
        drawSelection(),
        indentUnit.of('    '),
        indentOnInput(),
        bracketMatching(),
        syntaxHighlighting(classHighlighter),
        javascript(),
        keymap.of([indentWithTab, ...historyKeymap, ...defaultKeymap]),
        EditorView.contentAttributes.of({ 'aria-label': label, autocapitalize: 'off', autocorrect: 'off' }),
        EditorView.updateListener.of(({ docChanged, selectionSet }) => {
          if (docChanged || selectionSet) this.trigger('change', this.getValue(), this.getPosition());
        }),
        this.theme.of(EditorView.darkTheme.of(Themes.isDarkTheme())),
      ],
    });
  }

  getValue(): string {
    return this.view.state.doc.toString();
  }

  getPosition(): CodePosition {
    const { doc, selection } = this.view.state;
    const { number, from } = doc.lineAt(selection.main.head);
    return { row: number, column: selection.main.head - from + 1 };
  }

  /** Shows another text, with a history of its own. An emptied field takes none. */
  setValue(value: string, position: CodePosition, isEmptied = false): void {
    const { view } = this;
    view.setState(this.stateOf(value, this.label));
    view.contentDOM.contentEditable = String(!isEmptied);
    view.dispatch({ selection: { anchor: this.placeOf(position) } });
  }

  private placeOf({ row, column }: CodePosition): number {
    const { doc } = this.view.state;
    const line = doc.line(Math.max(1, Math.min(row, doc.lines)));
    return Math.min(line.from + Math.max(column - 1, 0), line.to);
  }

  revealPositionInCenter(): void {
    const { view } = this;
    view.dispatch({ effects: EditorView.scrollIntoView(view.state.selection.main.head, { y: 'center' }) });
  }

  /** Leads to a line of which something is said. */
  showLine(row: number): void {
    this.view.dispatch({ selection: { anchor: this.placeOf({ row, column: 1 }) } });
    this.revealPositionInCenter();
  }

  updateTheme(): void {
    this.view.dispatch({ effects: this.theme.reconfigure(EditorView.darkTheme.of(Themes.isDarkTheme())) });
  }

  undo(): void {
    undo(this.view);
  }
  redo(): void {
    redo(this.view);
  }
  focus(): void {
    this.view.focus();
  }
  destroy(): void {
    this.view.destroy();
  }
}
