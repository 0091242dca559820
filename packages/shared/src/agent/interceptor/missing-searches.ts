import { listRecords } from '@zentrove/core/json/is-record';
import { mayBeClaude } from '@zentrove/core/models/models';

/** How the SDK names the search of the AI service. */
const SEARCH_TOOL = 'web_search_';

const message =
  'No web search took place: this AI service does not offer one. Open pages that you know with WebFetch, or tell the user that you cannot search the web.';

/**
 * Most servers for models on the user's computer do not search, and let the model answer by itself. The SDK would call that the results
 * of a search, and ask for links to its sources. Claude can search, and says why if it does not.
 */
export async function refuseWithoutSearch(response: Response, body: unknown): Promise<Response> {
  if (!response.ok || typeof body !== 'string' || !body.includes(SEARCH_TOOL)) return response;
  const { model, tools } = JSON.parse(body);
  const canSearch = listRecords(tools).some(({ type }) => String(type).startsWith(SEARCH_TOOL));
  if (!canSearch || mayBeClaude(model)) return response;
  const answer = await response.clone().text();
  // Services name their results in different ways. And the SDK repeats a request whose answer ends with an error.
  if (/"type":\s*"(?:server_tool_use|web_search_tool_result|error)"/.test(answer)) return response;
  return Response.json({ type: 'error', error: { type: 'invalid_request_error', message } }, { status: 400 });
}
