import { createServer, request, type Server } from 'node:http';

/**
 * Starts a socket that hands on to Docker whatever only asks. Who can tell Docker more can do all on this computer: a container sees
 * whatever files it is given.
 */
export function startDockerRelay(path: string, service: string): Server {
  const server = createServer((asked, response) => {
    const { method, url, headers } = asked;
    const refuse = (status: number, message: string) =>
      response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify({ message }));
    if (method !== 'GET' && method !== 'HEAD') {
      refuse(403, 'This command can only look around: read-only file system');
      return;
    }
    const passedOn = request({ socketPath: service, method, path: url, headers }, (answer) => {
      response.writeHead(answer.statusCode ?? 502, answer.headers);
      response.flushHeaders();
      answer.pipe(response);
    });
    // Logs are followed until the reader goes.
    response.on('close', () => passedOn.destroy());
    passedOn.on('error', ({ message }) => {
      if (response.headersSent) response.destroy();
      else refuse(502, `Docker does not answer. Is it running? (${message})`);
    });
    passedOn.end();
  });
  // Where the path is too long, Docker seems to be away. No agent waits for a relay at its end.
  return server
    .on('error', () => {})
    .listen(path)
    .unref();
}
