import type { Plugin } from 'vite';

/**
 * Has the browser of the page tests keep the modules that it has loaded. Every test file loads some hundred of them, and
 * would ask for each whether it is still the same.
 */
export function keptModules(): Plugin {
  return {
    name: 'kept-modules',
    configureServer({ config, middlewares }) {
      // Without a watch no file is looked at twice.
      if (config.server.watch) return;
      middlewares.use((_request, response, next) => {
        response.writeHead = new Proxy(response.writeHead, {
          apply(writeHead, _response, head) {
            if (response.getHeader('content-type') === 'text/javascript') {
              // Vitest forbids to set this header, since a mock may stand in for a module. Mocks come without the server.
              response.removeHeader('cache-control');
              response.appendHeader('cache-control', 'max-age=3600, immutable');
            }
            return Reflect.apply(writeHead, response, head);
          },
        });
        next();
      });
    },
  };
}
