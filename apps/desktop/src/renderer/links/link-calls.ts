/** Opens a web page in the system's browser, and a link of the app itself where it leads. */
export async function openUrl(url: string, asker: string): Promise<void> {
  try {
    await window.windowBridge.openUrl(url);
  } catch (error) {
    console.error(`[${asker}] openUrl failed:`, error);
  }
}
