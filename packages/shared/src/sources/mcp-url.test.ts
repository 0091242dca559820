import { expect, test } from 'vitest';
import { getEarlierEndpoint, getMcpEndpoint } from './mcp-url.ts';

test.each([
  ['https://a.example/tools/mcp/', 'http', 'https://a.example/tools/mcp'],
  ['https://a.example/', 'http', 'https://a.example/mcp'],
  ['https://mcp/?key=a/sse', 'http', 'https://mcp/mcp?key=a/sse'],
  ['https://sse.example/api/?key=1', 'http', 'https://sse.example/api/mcp?key=1'],
  ['https://a.example/sse//?key=1', 'sse', 'https://a.example/sse?key=1'],
  ['https://a.example/events/sse-stream', 'sse', 'https://a.example/events/sse-stream/mcp'],
])('%s is reached over %s, and was at %s', (address, type, earlier) => {
  expect(getMcpEndpoint(address)).toEqual({ type, url: address });
  expect(getEarlierEndpoint(address)).toEqual({ type, url: earlier });
  expect(getEarlierEndpoint(earlier)).toEqual({ type, url: earlier });
});
