/** The bundler hands a page over as its text. */
declare module '*.html?raw' {
  const text: string;
  export default text;
}
