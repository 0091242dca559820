/** Where beta users talk to each other. The group has no address yet; this reserved one can belong to nobody. */
export const BETA_USER_GROUP_INVITE_URL = 'https://beta-users.zentrove.example/join';
