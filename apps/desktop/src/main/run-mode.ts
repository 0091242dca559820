/** The address of the development server that serves the page during `npm run dev`; absent otherwise. */
export const developmentServer = process.env.ZENTROVE_DEVELOPMENT_SERVER || undefined;

export const isDevelopmentRun = developmentServer !== undefined;

/** In debug mode the host writes its log; otherwise it writes nothing at all. */
export const isDebugMode = isDevelopmentRun || process.argv.includes('--debug');
