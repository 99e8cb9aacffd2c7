import type { Untrusted } from '../../core/common/events.ts';
import '../../core/common/views.ts';

/** Ekran powitalny na telewizorze: zdjęcie, napis i logo w rogu. */
export interface WelcomeScreenData {
  /** Ścieżka na serwerze albo pełny adres; puste znaczy: bez zdjęcia. */
  imageUrl: string;
  text: string;
  logoVisible: boolean;
  textPosition: TextPosition;
  fontSize: FontSize;
  textColor: string;
  /** Zdjęcie zostawia dół ekranu na napis. */
  partyMode: boolean;
}

const TEXT_POSITIONS = ['top', 'center', 'bottom'] as const;
export type TextPosition = (typeof TEXT_POSITIONS)[number];

const FONT_SIZE_NAMES = ['small', 'medium', 'large'] as const;
export type FontSize = (typeof FONT_SIZE_NAMES)[number];

export const emptyWelcome: WelcomeScreenData = {
  imageUrl: '',
  text: '',
  logoVisible: true,
  textPosition: 'center',
  fontSize: 'medium',
  textColor: '#ffffff',
  partyMode: false,
};

const COLOUR = /^#[0-9a-f]{3,8}$/i;

/** Czego nie da się przyjąć, zostaje, jakie było; układ Party trwa tylko, gdy ktoś prosi o niego znowu. */
export function changeWelcome(
  now: WelcomeScreenData,
  { imageUrl, text, logoVisible, textPosition, fontSize, textColor, partyMode }: Untrusted<WelcomeScreenData>,
): WelcomeScreenData {
  return {
    imageUrl: typeof imageUrl === 'string' ? imageUrl : now.imageUrl,
    text: typeof text === 'string' ? text : now.text,
    logoVisible: typeof logoVisible === 'boolean' ? logoVisible : now.logoVisible,
    textPosition: TEXT_POSITIONS.find((known) => known === textPosition) ?? now.textPosition,
    fontSize: FONT_SIZE_NAMES.find((known) => known === fontSize) ?? now.fontSize,
    textColor: typeof textColor === 'string' && COLOUR.test(textColor) ? textColor : now.textColor,
    partyMode: partyMode === true,
  };
}

declare module '../../core/common/views.ts' {
  interface ScreenStatePayload {
    welcome?: WelcomeScreenData;
    /** Powitanie Party, które telewizor pokazuje zamiast tamtego. */
    partyWelcome?: WelcomeScreenData;
  }
}

declare module '../../core/common/events.ts' {
  interface PageToServer {
    welcome_update: (change: Partial<WelcomeScreenData>) => void;
  }
  interface ServerToPage {
    /** `originId`: połączenie strony, która to zmieniła. */
    welcome_update: (welcome: { originId: string } & WelcomeScreenData) => void;
  }
}
