/** Dla elementów, które strona ma zawsze. */
export const byId = <T extends HTMLElement = HTMLElement>(id: string): T => document.getElementById(id) as T;

export const fieldValue = ({ currentTarget }: Event): string => (currentTarget as HTMLInputElement).value;
