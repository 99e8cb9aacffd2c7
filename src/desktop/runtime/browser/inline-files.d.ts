/** Plik wbudowany w program jako adres `data:`. */
declare module '*?inline' {
  const address: string;
  export default address;
}
