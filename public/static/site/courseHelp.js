// The address names the course that is shown; without a known name all of them are.
const asked = document.getElementById(`course-${new URLSearchParams(location.search).get('id')}`)
if (asked) {
  document.querySelector('nav').hidden = true
  document.title = asked.querySelector('h1').textContent
  for (const course of document.querySelectorAll('section')) course.hidden = course !== asked
}
