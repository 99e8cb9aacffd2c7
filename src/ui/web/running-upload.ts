/** Strona gościa, która wysyła pliki. Po tym `/gra` wie, że nie wolno jej przerwać. */
export interface UploadingPage {
  running?: Promise<UploadOutcome>;
  /** Wybrane pliki, które jeszcze nie doszły. */
  hasFiles(): boolean;
}

export interface UploadOutcome {
  /** Zdanie dla gościa, który jest już w innej grze. */
  text: string;
  /** Coś nie doszło i na stronie czeka na gościa. */
  failed: boolean;
}

declare global {
  interface Window {
    tramvelaUpload?: UploadingPage;
  }
}

/** Czy to, co jest w ramce, jest taką stroną. */
export const uploadingPage = (page: Document | null): UploadingPage | undefined =>
  page?.defaultView?.tramvelaUpload;
