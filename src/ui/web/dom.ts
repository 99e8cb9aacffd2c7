/** Dla elementów, które strona ma zawsze. */
export const byId = <T extends HTMLElement = HTMLElement>(id: string): T => document.getElementById(id) as T;

export const fieldValue = ({ currentTarget }: Event): string => (currentTarget as HTMLInputElement).value;

/** Dla pól z gotową nazwą: pierwsza litera ją zastępuje, zamiast wejść w jej środek. */
export const selectAll = ({ currentTarget }: Event): void => (currentTarget as HTMLInputElement).select();
