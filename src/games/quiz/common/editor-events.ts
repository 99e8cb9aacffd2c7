/*
 * Types the messages between the quiz editor page and the server: listing, loading, saving and
 * deleting quiz files, and finding the files related to one. It holds types alone and leaves
 * nothing at run time. Requests and replies are separate events with no shared request id, so a
 * page matches `editor_load_file` with `editor_file_content` by the `filename` in the reply.
 */
import type { SaveBasis, StoredFile } from '../../../core/common/file-marks.ts';
import type { QuizFile, QuizQuestion, QuizThanksScreen } from './quiz-file.ts';

/** Quiz wczytany do edytora. */
export interface EditorFileContent {
  filename: string;
  questions: QuizQuestion[];
  /** Puste: nie ma takiego pliku albo nie jest quizem. */
  options: { disableTimePoints?: boolean };
  thanksScreen: QuizThanksScreen | null;
  /** Pola pliku, których edytor nie pokazuje; tylko gdy są. */
  rest?: Record<string, unknown>;
  stored?: StoredFile;
}

/** Ścieżki względem `uploads/`. */
export interface EditorRelatedFiles {
  files: string[];
  safeFiles: string[];
  sharedFiles: string[];
}

export interface EditorStatus {
  success: boolean;
  message: string;
}

export interface EditorSaveStatus extends EditorStatus {
  stored?: StoredFile;
}

export interface EditorDeleteStatus extends EditorStatus {
  skippedFiles?: string[];
  /**
   * Either true or left out, so test it for truth and not against `false`.
   */
  trashed?: true;
}

/**
 * Merges into the interfaces of the shared events module; an event name declared there twice must
 * have the same type in both places, or compilation fails.
 */
declare module '../../../core/common/events.ts' {
  interface PageToServer {
    editor_get_files: () => void;
    editor_load_file: (fileName: string) => void;
    editor_save_file: (file: { filename: string; content: QuizFile; basis?: SaveBasis }) => void;
    editor_get_related_files: (fileName: string) => void;
    editor_delete_file: (file: { filename: string; deleteRelated: boolean }) => void;
  }
  interface ServerToPage {
    editor_files_list: (names: string[]) => void;
    editor_file_content: (quiz: EditorFileContent) => void;
    editor_save_status: (status: EditorSaveStatus) => void;
    editor_related_files: (files: EditorRelatedFiles) => void;
    editor_delete_status: (status: EditorDeleteStatus) => void;
  }
}
