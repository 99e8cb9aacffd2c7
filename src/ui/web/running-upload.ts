/** Strona gościa, która wysyła pliki. Po tym `/gra` wie, że nie wolno jej przerwać. */
export interface UploadingPage {
  /** Trwająca wysyłka; kończy się zdaniem dla gościa. */
  running?: Promise<string>;
}

declare global {
  interface Window {
    tramvelaUpload?: UploadingPage;
  }
}

/** Czy to, co jest w ramce, jest taką stroną. */
export const uploadingPage = (page: Document | null): UploadingPage | undefined =>
  page?.defaultView?.tramvelaUpload;
