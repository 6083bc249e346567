/** Images that the build inlines as data URLs. */
declare module '*.png?inline' {
  const address: string;
  export default address;
}
