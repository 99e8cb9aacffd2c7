import type { UnknownRecord } from '../../core/common/read.ts';

/** Rozmowa z AI, tak jak widzą ją Studio pytań i edytory zestawów z poziomami. */

export interface Turn {
  role: 'user' | 'model';
  text: string;
}

export interface AiNotes {
  language: string[];
  types: string[];
  ambiguities: string[];
  suggestions: string[];
}

export interface AiImportEnvelope {
  ok: true;
  mode: string;
  questions: UnknownRecord[];
  quizMeta?: UnknownRecord;
  notes: AiNotes;
  askUser: string[];
  model: string;
  tokens?: number;
  tokenCost?: number;
  extractedText?: string;
}

export interface AiRefusal {
  ok?: boolean;
  error?: string;
  needLogin?: boolean;
  needTokens?: boolean;
}

/** Odpowiedź `/api/ai-import/status`. */
export interface AiStatus {
  configured: boolean;
  fromSite: boolean;
  loggedIn: boolean;
  /** Domena strony konta; pusta, gdy konto leży na tym komputerze. */
  site: string;
  /** Co trzeba ustawić, zanim AI w ogóle odpowie. */
  missing?: string;
}
