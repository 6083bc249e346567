/** Where the program can be downloaded by hand: a setting of the installation, which the main process writes into the page. */

/** Null where the installation names none. */
export function downloadPage(): { url: string; site: string } | null {
  const address = document.querySelector<HTMLMetaElement>('meta[name="nubo-download-page"]')?.content;
  return address && URL.canParse(address) ? { url: address, site: new URL(address).host } : null;
}
