/** Największy pakiet z quizem, który program wczyta. */
export const PACKAGE_LIMIT = 100 * 1024 ** 2;
