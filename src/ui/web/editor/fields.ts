import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { fieldValue } from '../dom.ts';

export interface TextField {
  className: string;
  value: string;
  placeholder?: string;
  label?: string;
  type?: 'text' | 'number';
  input(value: string): void;
  /** Gdy ktoś skończył pisać. */
  done?(value: string): void;
}

/** Pole, które zawsze pokazuje stan edytora, ale nie przerywa pisania. */
export const textField = ({
  className,
  value,
  placeholder = '',
  label,
  type = 'text',
  input,
  done,
}: TextField) =>
  html`<input
    class=${className}
    type=${type}
    step="any"
    autocomplete="off"
    aria-label=${label ?? placeholder}
    placeholder=${placeholder}
    .value=${live(value)}
    @input=${(event: Event) => input(fieldValue(event))}
    @change=${(event: Event) => done?.(fieldValue(event))}>`;

export interface CheckBox {
  className?: string;
  id?: string;
  name?: string;
  value?: string;
  title?: string;
  checked: boolean;
  toggle(checked: boolean): void;
}

/** Cała ramka przełącza pole, ale tylko raz. */
export const checkBox = (
  text: unknown,
  { className = '', id, name, value, title, checked, toggle }: CheckBox,
): TemplateResult => html`
  <label class="box" title=${title ?? nothing}>
    <input
      type="checkbox"
      class=${className}
      id=${id ?? nothing}
      name=${name ?? nothing}
      value=${value ?? 'on'}
      aria-label=${title ?? nothing}
      .checked=${live(checked)}
      @change=${({ currentTarget }: Event) => toggle((currentTarget as HTMLInputElement).checked)}>
    ${text}
  </label>`;

export interface SelectField {
  label: string;
  options: readonly (readonly [value: string, text: string])[];
  /** Spoza listy: widać pierwszą pozycję. */
  value: string;
  choose(value: string): void;
}

export const selectField = ({ label, options, value, choose }: SelectField): TemplateResult => html`
  <label class="field">${label}
    <select aria-label=${label} @change=${(event: Event) => choose(fieldValue(event))}>
      ${options.map(([each, text]) => html`<option value=${each} .selected=${live(each === value)}>${text}</option>`)}
    </select>
  </label>`;
