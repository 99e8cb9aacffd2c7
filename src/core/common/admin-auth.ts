/** Odmowa polecenia gospodarza: urządzenie nie ma klucza albo ma nie ten. */
export interface AuthRequired {
  event: string;
  reason: 'no_key' | 'bad_key';
}

declare module './events.ts' {
  interface ServerToPage {
    admin_auth_required: (refusal: AuthRequired) => void;
  }
}
