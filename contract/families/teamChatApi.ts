export const teamChatApi = {}
