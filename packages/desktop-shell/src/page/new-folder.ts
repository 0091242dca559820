import { element } from './element.ts';

/** Asks for the name of a new folder. */
export class NewFolder {
  readonly input = element('input', {
    placeholder: 'Name of the new folder',
    ariaLabel: 'Name of the new folder',
  });
  readonly element: HTMLElement;
  #problem = element('span', { role: 'alert' });

  constructor(onCreate: () => void) {
    const button = element('button', { onclick: onCreate }, 'Create');
    this.element = element(
      'div',
      { className: 'new-folder', hidden: true },
      this.input,
      button,
      this.#problem,
    );
  }

  get isOpen(): boolean {
    return !this.element.hidden;
  }

  open(): void {
    this.element.hidden = false;
    this.input.value = '';
    this.explain('');
    this.input.focus();
  }

  close(): void {
    this.element.hidden = true;
  }

  explain(problem: string): void {
    this.#problem.textContent = problem;
  }
}
