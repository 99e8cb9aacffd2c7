/** Po tym słowie w nazwie przeglądarki strona poznaje okno programu. */
export const DESKTOP_TOKEN = 'TramvelaDesktop';

export const isDesktopWindow = (userAgent: string) => userAgent.includes(DESKTOP_TOKEN);
