import { counted } from '../../../core/common/polish.ts';
import { safeConfigName } from '../../../music/common/names.ts';
import { agreesTo, ask, askName } from '../../../ui/web/editor/ask.ts';
import { createEditorDocument, followUpload } from '../../../ui/web/editor/document.ts';
import { asHeard } from '../../../ui/web/editor/heard-sound.ts';
import { requireShownFile } from '../../../ui/web/editor/on-tv.ts';
import { sayError, saySuccess, showEditorStatus } from '../../../ui/web/editor/status.ts';
import { pickFiles } from '../../../ui/web/pick-files.ts';
import { post, requestJson, sendAsCopy } from '../../../ui/web/requests.ts';
import {
  appliedFields,
  buildPresentationConfig,
  type Draft,
  draftOf,
  EMPTY_DRAFT,
  formOf,
  globalImageSeconds,
  type SlideForm,
  syncLogoBouncerSlides,
} from '../../common/draft.ts';
import type { PresentationConfig, PresentationSlide } from '../../common/presentation.ts';
import { foldPrezentacjaName, nameKey, PREZ_EXCLUDE } from '../../common/presentation-names.ts';
import { configAddress, fetchNames, uploadFile } from '../files.ts';

export interface EditorState extends Draft {
  names: string[];
  chosen: string;
  /** Formularz trzyma się slajdu, nie jego miejsca na liście. */
  open?: { slide: PresentationSlide; form: SlideForm };
  /** Przyciski, które właśnie wgrywają. */
  uploading: ReadonlySet<string>;
}

export type PresentationEditor = ReturnType<typeof createPresentationEditor>;

const LOGO_PATCH_MS = 400;
const NOT_ON_PHONE =
  'Uwaga: panel na telefonie nie pokazuje prezentacji próbnych, np. z „demo” w nazwie. Zapisz ją pod inną nazwą.';
const TV_FOLLOWS =
  'Logo i zmiany zaktualizują się automatycznie na ekranie TV (jeśli ta prezentacja jest aktywna).';

/** Serwer trzyma te nazwy w jednym pliku. */
const fileKey = (name: string) => foldPrezentacjaName(safeConfigName(name));

const complain = (error: Error) => sayError(`Błąd: ${error.message}`);

export function createPresentationEditor(draw: () => void) {
  let state: EditorState = { ...EMPTY_DRAFT, names: [], chosen: '', uploading: new Set() };
  let logoPatchTimer: number | undefined;
  /** Rośnie z każdą otwartą prezentacją: spóźniona muzyka jest z poprzedniej. */
  let shown = 0;

  function change(fields: Partial<EditorState>) {
    state = { ...state, ...fields };
    draw();
  }

  /** Wpisane w otwarty slajd też jest pracą gospodarza, choć jeszcze nie nacisnął „Zastosuj”. */
  function typedSlides() {
    const { open, slides, logo } = state;
    if (!open || JSON.stringify(open.form) === JSON.stringify(formOf(open.slide, logo))) return slides;
    return slides.map((slide) => (slide === open.slide ? { ...slide, ...appliedFields(open.form) } : slide));
  }

  const file = createEditorDocument<PresentationConfig>({
    content: () => buildPresentationConfig({ ...state, slides: typedSlides() }, ''),
    show(config) {
      shown++;
      change({ ...draftOf(config, '', state), open: undefined });
    },
    async load(name) {
      const config = await requestJson<PresentationConfig>(configAddress(name));
      return { ...config, name: config.name || name };
    },
    async save(name, content) {
      // „Pokaz?” trafia do pliku, z którego jest otwarty „Pokaz”.
      const isRenamed = nameKey(name) !== nameKey(`${state.stored.name}`);
      if (isRenamed && fileKey(name) === fileKey(`${file.name}`)) sendAsCopy();
      const config = { ...content, name };
      await requestJson('/api/prezentacje/save', { method: 'POST', body: { name, config } });
      change({ name, stored: config });
    },
  });

  const refreshPresetList = () =>
    fetchNames().then(
      (names) => change({ names, chosen: names.includes(state.chosen) ? state.chosen : '' }),
      complain,
    );

  async function loadPresentation(chosen: string) {
    const before = state.chosen;
    change({ chosen });
    if (chosen && !(await file.open(chosen).catch((error: Error) => sayError(error.message))))
      change({ chosen: before });
  }

  async function saveUnder(name: string, done: string) {
    applyForm();
    syncLogoBouncerSlides(state);
    if (!(await file.save(name))) return;
    const isTrial = PREZ_EXCLUDE.test(name);
    showEditorStatus(
      `${done}: ${name}\n${isTrial ? NOT_ON_PHONE : TV_FOLLOWS}`,
      isTrial ? 'warning' : 'success',
    );
    await refreshPresetList();
  }

  function save() {
    const name = state.name.trim();
    if (name) saveUnder(name, 'Zapisano').catch(complain);
    else sayError('Podaj nazwę prezentacji');
  }

  async function saveAs() {
    const name = await askName('Zapisz jako (nowa nazwa):', state.name.trim() || 'Prezentacja');
    if (name) saveUnder(name, 'Zapisano jako').catch(complain);
  }

  async function deletePresentation() {
    const name = state.name.trim();
    if (!name) return sayError('Podaj nazwę prezentacji do usunięcia');
    const question = `Usunąć prezentację „${name}”? Pliki powiązane (w folderze prezentacji) zostaną usunięte z dysku.`;
    if (!(await agreesTo('Usuń', question))) return;
    await requestJson(configAddress(name), { method: 'DELETE' });
    saySuccess('Usunięto.');
    // Slajdy spod innej nazwy zostają na stronie.
    if (file.name && fileKey(file.name) === fileKey(name)) file.replace({});
    change({ name: '', chosen: '' });
    await refreshPresetList();
  }

  function setLogo(logo: string) {
    change({ logo });
    clearTimeout(logoPatchTimer);
    logoPatchTimer = window.setTimeout(() => {
      const [name, patch] = [state.name.trim(), { logo: state.logo.trim() }];
      // To tylko podgląd na telewizorze; na stałe logo trafia przy zapisie.
      if (name && patch.logo) post('/api/prezentacje/patch-active', { name, patch }).catch(() => undefined);
    }, LOGO_PATCH_MS);
  }

  function openSlide(slide: PresentationSlide) {
    applyForm();
    change({ open: { slide, form: formOf(slide, state.logo) } });
    document.querySelector('.slide-form')?.scrollIntoView({ block: 'nearest' });
  }

  function changeForm(fields: SlideForm) {
    if (state.open) change({ open: { ...state.open, form: { ...state.open.form, ...fields } } });
  }

  function applyForm() {
    if (state.open) Object.assign(state.open.slide, appliedFields(state.open.form));
    change({ open: undefined });
  }

  const addSlide = (slide: PresentationSlide) => change({ slides: [...state.slides, slide] });

  function moveSlide(index: number, by: 1 | -1) {
    const [here, there] = [state.slides[index], state.slides[index + by]];
    if (!here || !there) return;
    state.slides[index] = there;
    state.slides[index + by] = here;
    draw();
  }

  function removeSlide(slide: PresentationSlide) {
    const open = state.open?.slide === slide ? undefined : state.open;
    change({ slides: state.slides.filter((each) => each !== slide), open });
  }

  function applyImageTime() {
    const duration = globalImageSeconds(state);
    if (!duration) return sayError('Ustaw najpierw globalny czas na co najmniej 1 s (pole powyżej).');
    const images = state.slides.filter(({ type }) => type === 'image');
    if (images.length === 0) return sayError('Brak slajdów typu „image” na liście.');
    for (const image of images) image.duration = duration;
    draw();
    const slides = counted(images.length, 'slajd ze zdjęciem', 'slajdy ze zdjęciem', 'slajdów ze zdjęciem');
    saySuccess(`Zaktualizowano ${slides} do ${duration} s.`);
  }

  async function uploadSingleFile(file: File) {
    await requireShownFile(file);
    return uploadFile(file, 'Błąd uploadu', state.name.trim() || 'robocza');
  }
  const imageSlide = (src: string) => ({
    type: 'image',
    src,
    caption: '',
    duration: globalImageSeconds(state) || 8,
  });

  async function uploadMany(button: string, accept: string, take: (src: string) => void) {
    const files = await pickFiles(accept, true);
    const mine = shown;
    change({ uploading: new Set([...state.uploading, button]) });
    const failed: string[] = [];
    for (const file of files) {
      if (mine !== shown) break;
      await followUpload(uploadSingleFile(file)).then(
        (src) => mine === shown && take(src),
        ({ message }: Error) => failed.push(`Nie udało się wgrać: ${file.name}\n${message}`),
      );
    }
    change({ uploading: new Set([...state.uploading].filter((each) => each !== button)) });
    // Wgrywanie trwa, a gospodarz robi co innego: dymek by przegapił.
    if (failed.length > 0) await ask(failed.join('\n'), 'OK');
  }

  /** Pierwszy plik trafia do formularza, a następne zdjęcia stają kolejno za otwartym slajdem. */
  function uploadIntoForm(slide: PresentationSlide) {
    let last: PresentationSlide | undefined;
    return uploadMany('form', slide.type === 'video' ? 'video/*' : 'image/*', (src) => {
      if (!last) {
        last = slide;
        // Zapis i „Zastosuj” zamykają formularz, zanim plik dojdzie.
        if (state.open?.slide === slide) changeForm({ src });
        else slide.src = src;
      } else if (slide.type === 'image') {
        const after = state.slides.indexOf(last) + 1 || state.slides.length;
        last = imageSlide(src);
        state.slides.splice(after, 0, last);
        draw();
      }
    });
  }

  async function chooseLogo() {
    const [file] = await pickFiles('image/*');
    const mine = shown;
    if (file)
      await followUpload(uploadSingleFile(file)).then((logo) => mine === shown && setLogo(logo), complain);
  }

  async function chooseMusic() {
    const [file] = await pickFiles('audio/*');
    const mine = shown;
    if (file)
      await followUpload(
        asHeard(file).then((heard) => uploadFile(heard, 'Błąd uploadu', state.name.trim())),
      ).then((music) => mine === shown && change({ music }), complain);
  }

  return {
    get state() {
      return state;
    },
    change,
    refreshPresetList,
    loadPresentation,
    save,
    saveAs,
    deletePresentation: () => deletePresentation().catch(complain),
    setLogo,
    chooseLogo,
    chooseMusic,
    applyImageTime,
    addSlide,
    addImages: () => uploadMany('image', 'image/*', (src) => addSlide(imageSlide(src))),
    addVideos: () => uploadMany('video', 'video/*', (src) => addSlide({ type: 'video', src, caption: '' })),
    moveSlide,
    removeSlide,
    openSlide,
    changeForm,
    applyForm,
    uploadIntoForm,
  };
}
