/** How the SDK asks the AI service to search the web. */
const SEARCH_TOOL = '"type":"web_search_';

const message =
  'No web search took place: this AI service does not offer one. Open pages that you know with WebFetch, or tell the user that you cannot search the web.';

/**
 * Most servers for models on the user's computer do not search, and let the model answer by itself. The SDK would call that the results
 * of a search, and ask for links to its sources.
 */
export async function refuseWithoutSearch(response: Response, body: unknown): Promise<Response> {
  if (!response.ok || typeof body !== 'string' || !body.includes(SEARCH_TOOL)) return response;
  const answer = await response.clone().text();
  if (answer.includes('"web_search_tool_result"')) return response;
  return Response.json({ type: 'error', error: { type: 'invalid_request_error', message } }, { status: 400 });
}
